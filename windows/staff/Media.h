#pragma once

#include <QWidget>

#include "common/MediaStore.h"

namespace staff {

// Lets the user choose a name and writes the file there as it was stored. An existing one is asked for.
void saveMedia(QWidget* parent, const QString& title, const common::MediaStore::File& file);

// Opens a stored file with the desktop's program for it. Only documents: a program or script isn't started.
void openMedia(QWidget* parent, const common::MediaStore::File& file);

// Replaces the photo by a picture file that the user chooses. False: it stays as it is.
bool choosePhoto(QWidget* parent, common::MediaStore& media);

}  // namespace staff
