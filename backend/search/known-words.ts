import type { Database } from '../documents/database/database.ts';
import { isOneSlipAway } from './words.ts';

const most = 8;

/** How words are written in this shop. */
export class KnownWords {
  private readonly database: Database;
  private readonly words = new Set<string>();
  private last = 0;

  constructor(database: Database) {
    this.database = database;
  }

  /** Those that somebody may have meant, the most likely ones first. */
  async near(typed: string, others: readonly string[]): Promise<readonly string[]> {
    if (typed.length < 3) return [];
    await this.learn();
    const distance = (word: string) => Math.abs(word.length - typed.length);
    return [...this.words, ...others]
      .filter(word => isOneSlipAway(typed, word))
      .sort((one, other) => distance(one) - distance(other))
      .slice(0, most);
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
