#pragma once
#include <gtest/gtest.h>
#include "../testing/Print.h"
#include "common.pch.h"
