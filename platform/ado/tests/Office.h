/*
 * Gives tests a fresh installation in a temporary folder, and helpers to open it and to catch what
 * it refuses. SetUp creates the installation and fills it; fill also serves another address, and
 * from then on open goes there unless it is given a folder. The folder vanishes with the fixture.
 */
#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "ado/Engine.h"
#include "ado/SqliteServer.h"
#include "testing/Program.h"

// An installation with the databases Wage and Calc; each counts in its table Counter.
class Office : public testing::Test {
  protected:
    void SetUp() override {
        ado::createInstallation(folder(), password);
        fill(folder());
    }
    void fill(const QString& server) {
        this->server = server;
        ado::Connection cn;
        cn.Open({server, "master", "SA", password});
        for (const char* name : {"Wage", "Calc"}) {
            ado::createDatabase(cn, name);
            // The statements that follow name no database, so each table lands in the one chosen
            // here.
            cn.setDefaultDatabase(name);
            cn.Execute("create table Counter(n int)");
            cn.Execute("insert into Counter values(0)");
        }
    }
    QString folder() const { return parent.filePath("office"); }
    void open(ado::Connection& cn, const QString& database = "Wage", const QString& folder = {}) const {
        cn.Open({folder.isEmpty() ? server : folder, database, "sa", password});
    }
    // SQLite's own words, past the layer.
    static ado::Sqlite& files(const std::shared_ptr<ado::Engine>& engine) {
        // The cast is to a reference: an engine with another kind of server throws std::bad_cast
        // here.
        return dynamic_cast<ado::SqliteServer&>(engine->server()).files();
    }
    // Why the work was refused; nothing when it wasn't.
    static std::optional<ado::Error> refusal(const std::function<void()>& work) {
        try {
            work();
        } catch (const ado::Error& error) {
            EXPECT_FALSE(error.text().isEmpty());
            return error;
        }
        return std::nullopt;
    }
    // Work that wasn't refused gives 0. Exceptions other than ado::Error pass through to the test.
    static long numberOf(const std::function<void()>& work) {
        const auto error = refusal(work);
        return error ? error->number() : 0;
    }
    const QString password = "ge'heim;";
    QTemporaryDir parent;
    QString server;
};
