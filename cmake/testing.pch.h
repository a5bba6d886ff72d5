#pragma once
#include <gtest/gtest.h>
#include "../testing/Print.h"
#include "widgets.pch.h"
