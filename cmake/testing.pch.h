#pragma once
#include "common.pch.h"
#include <gtest/gtest.h>
