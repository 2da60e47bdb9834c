/*
 * Stores rows through bound parameters, lets a transaction fail halfway and reads back what
 * remains. Values at the edges of their types are used: a number beyond 32 bits, a quote in a
 * text, an empty text and a blob with a zero byte.
 */
#include "app/Sqlite.h"

#include "support/TestData.h"

#include <gmock/gmock.h>

TEST(Sqlite, KeepsValuesAndUndoesWhatIsNotCommitted) {
    const std::string path = testDataDir() / "values.db";
    // Opening for reading doesn't create a missing database; it throws.
    EXPECT_THROW(SqliteDatabase(path, SqliteDatabase::Access::ReadOnly), SqliteError);

    SqliteDatabase database(path, SqliteDatabase::Access::ReadWrite);
    database.exec("CREATE TABLE t(n INTEGER UNIQUE, s TEXT NOT NULL, b BLOB NOT NULL)");
    const std::vector<std::uint8_t> blob = {0, 255, 7};
    const auto insert = [&](std::int64_t number, const std::string& text) {
        SqliteStatement(database, "INSERT INTO t VALUES(?, ?, ?)", number, text, blob).step();
    };
    {
        SqliteTransaction transaction(database);
        insert(5'000'000'000, "it's");
        insert(1, "");
        transaction.commit();
    }
    // The row with 2 goes in, then the second 1 breaks the UNIQUE rule. The exception destroys the
    // transaction before a commit, which takes the 2 back as well.
    EXPECT_THROW(
        {
            const SqliteTransaction transaction(database);
            insert(2, "two");
            insert(1, "again");
        },
        SqliteError);

    SqliteStatement rows(database, "SELECT n, s, b FROM t WHERE n > ? ORDER BY n DESC", 0);
    ASSERT_TRUE(rows.step());
    EXPECT_EQ(rows.integer(0), 5'000'000'000);
    EXPECT_EQ(rows.text(1), "it's");
    EXPECT_EQ(rows.blob(2), blob);
    ASSERT_TRUE(rows.step());
    EXPECT_EQ(rows.text(1), "");
    // Rows come in descending order, 5000000000 and then 1. A third would be the 2 that had to be
    // undone.
    EXPECT_FALSE(rows.step());
}
