/** The embedded database has nobody who would work off a list of late entries. */
export const wordsIndex = `create index if not exists search_entry_words
  on search_entry using gin (words) with (fastupdate = off)`;

/**
 * What products and their options are found by. The documents themselves are not copied: a change of stock, say, costs
 * the search nothing.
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
  // For typing mistakes. Words that no product has any more do no harm.
  `create table if not exists search_word(
     word text collate "C" primary key,
     number bigint generated always as identity)`,
  `create index if not exists search_word_number on search_word(number)`,
];
