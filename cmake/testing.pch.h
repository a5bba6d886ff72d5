#pragma once
#include "widgets.pch.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>
