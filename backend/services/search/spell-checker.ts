import type { Database } from '#backend/engine/database/database';
import type { QueryWord } from './conditions.ts';
import { isWithinOneEdit } from '#backend/lib/typing-mistake';

const MAX_CORRECTIONS = 8;

/** Suggests spelling corrections from the words that occur in the catalog. */
export class SpellChecker {
  private readonly database: Database;
  private readonly words = new Set<string>();
  private lastWordNumber = 0;

  constructor(database: Database) {
    this.database = database;
  }

  /** Adds corrections to the words of a search without results. If some words are unknown, only those are corrected. */
  async correct(typed: readonly string[], extraWords: readonly string[]): Promise<readonly QueryWord[]> {
    await this.loadNewWords();
    const known = [...this.words, ...extraWords];
    const unknown = typed.filter(word => !known.some(other => other.startsWith(word)));
    const suspects = unknown.length ? unknown : typed;
    return typed.map(word => ({
      typed: word,
      corrections: suspects.includes(word) ? findCorrections(word, known) : [],
    }));
  }

  private async loadNewWords(): Promise<void> {
    const rows = await this.database.query<{ word: string; number: number }>(
      'select word, number from search_word where number > $1 order by number',
      [this.lastWordNumber],
    );
    for (const { word, number } of rows) {
      this.words.add(word);
      this.lastWordNumber = number;
    }
  }
}

/** Returns the words within one edit, most likely first. Prefix matches are used only if no whole word matches. */
function findCorrections(typed: string, known: readonly string[]): readonly string[] {
  if (typed.length < 3) return [];
  const prefixMatches = known.filter(word => isWithinOneEdit(typed, word));
  const wholeMatches = prefixMatches.filter(word => isWithinOneEdit(word, typed));
  const distance = (word: string) => Math.abs(word.length - typed.length);
  return (wholeMatches.length ? wholeMatches : prefixMatches)
    .sort((a, b) => distance(a) - distance(b))
    .slice(0, MAX_CORRECTIONS);
}
