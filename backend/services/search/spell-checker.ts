import type { Database } from '#backend/engine/database/database';
import type { TypedWord } from './conditions.ts';
import { isWithinOneEdit } from './tokenizer.ts';

const mostMeant = 8;

/** How words are written in this shop. */
export class SpellChecker {
  private readonly database: Database;
  private readonly words = new Set<string>();
  private last = 0;

  constructor(database: Database) {
    this.database = database;
  }

  /** What somebody may have meant who found nothing. Where some words are unknown, the others are right. */
  async corrected(typed: readonly string[], alsoKnown: readonly string[]): Promise<readonly TypedWord[]> {
    await this.learn();
    const known = [...this.words, ...alsoKnown];
    const unknown = typed.filter(word => !known.some(other => other.startsWith(word)));
    const doubtful = unknown.length ? unknown : typed;
    return typed.map(word => ({ typed: word, meant: doubtful.includes(word) ? near(word, known) : [] }));
  }

  private async learn(): Promise<void> {
    const news = await this.database.query<{ word: string; number: number }>(
      'select word, number from search_word where number > $1 order by number',
      [this.last],
    );
    for (const { word, number } of news) {
      this.words.add(word);
      this.last = number;
    }
  }
}

/** The most likely ones first. Only where no whole word is so near may this one be half typed. */
function near(typed: string, known: readonly string[]): readonly string[] {
  if (typed.length < 3) return [];
  const begun = known.filter(word => isWithinOneEdit(typed, word));
  const whole = begun.filter(word => isWithinOneEdit(word, typed));
  const distance = (word: string) => Math.abs(word.length - typed.length);
  return (whole.length ? whole : begun)
    .sort((one, other) => distance(one) - distance(other))
    .slice(0, mostMeant);
}
