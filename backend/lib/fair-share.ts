/**
 * Shares out something that is limited, such as memory. The less others leave of it, the less an account can have: its share
 * shrinks with the square of what is left, so that a hundred greedy accounts still leave something for the next one.
 */
export class FairShare {
  private readonly total: number;
  private readonly maxPerAccount: number;
  private readonly byAccount = new Map<string, number>();
  private used = 0;

  constructor({ total, maxPerAccount }: { total: number; maxPerAccount: number }) {
    this.total = total;
    this.maxPerAccount = maxPerAccount;
  }

  usedBy(account: string): number {
    return this.byAccount.get(account) ?? 0;
  }

  /** Counts what an account uses more, or less if it is negative. */
  add(account: string, amount: number): void {
    this.used += amount;
    const used = this.usedBy(account) + amount;
    if (used) this.byAccount.set(account, used);
    else this.byAccount.delete(account);
  }

  /** How much more the account uses than any account ever may. */
  excessOf(account: string): number {
    return Math.max(0, this.usedBy(account) - this.maxPerAccount);
  }

  /** Whether the account uses more than its present share. */
  exceedsShare(account: string): boolean {
    const usedByOthers = this.used - this.usedBy(account);
    const left = Math.max(0, 1 - usedByOthers / this.total);
    return this.usedBy(account) > this.maxPerAccount * left ** 2;
  }
}
