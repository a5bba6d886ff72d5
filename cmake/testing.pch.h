#pragma once
#include "common.pch.h"
#include <gtest/gtest.h>
#include "../testing/Print.h"
