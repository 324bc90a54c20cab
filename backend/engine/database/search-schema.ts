/** `fastupdate` is off because the embedded database has no autovacuum to process the GIN pending list. */
export const wordsIndex = `create index if not exists search_entry_words
  on search_entry using gin (words) with (fastupdate = off)`;

/**
 * The search index for products and their options. It holds no copy of the documents, so a stock change, for example,
 * does not have to update it.
 */
export const searchTables: readonly string[] = [
  `create table if not exists search_entry(
     collection text collate "C" not null,
     id text collate "C" not null,
     words tsvector not null,
     "wordsInName" int not null,
     price float8 not null,
     discount float8 not null,
     rating float8 not null,
     "sortedAt" float8 not null,
     primary key (collection, id)) with (fillfactor = 90)`,
  wordsIndex,
  // The vocabulary for typo correction. Words that no product uses any more are harmless.
  `create table if not exists search_word(
     word text collate "C" primary key,
     number bigint generated always as identity)`,
  `create index if not exists search_word_number on search_word(number)`,
];
