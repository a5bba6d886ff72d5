#pragma once

#include <QWidget>

#include "grid/RowpadReview.h"
#include "grid/RowpadSearch.h"

// The small windows of the list grid. Each returns when the user has closed it.
namespace grid {

// Calls "find" with the text and the column (-1 = all) until it's closed; False tells that nothing was found.
void findInGrid(QWidget* parent, const RowpadModel& model,
                const std::function<bool(const QString& text, int column)>& find);

// Fields to show, in their order; nothing when cancelled.
std::optional<QStringList> chooseFields(QWidget* parent, const QVector<common::Field>& all,
                                        const QStringList& shown);

int chooseUndo(QWidget* parent, const QVector<RowpadEditor::Act>& acts);  // number of acts to take back

// One key would empty all that a large office knows. Cells of one record can't be many.
bool mayEmpty(QWidget* parent, const QVector<Change>& changes);

// Gives the user somebody up whom he added, and who has no name for what he holds?
bool mayDeleteNameless(QWidget* parent, const QStringList& held);

// May changes say who somebody is? Asks when his identity number can't be right, or when another person has
// it or his name and birthday. Copies of a business are their program's matter.
bool mayIdentify(QWidget* parent, const common::Viewer& viewer, const QVector<Change>& changes);

// Place of the finding to go to, -1 = none.
int showFindings(QWidget* parent, const RowpadModel& model, const QVector<RowpadReview::Finding>& findings);

}  // namespace grid
