/** settings/wallet/cashbacks/{id}. Rules are added and deleted, never edited. */
export interface CashbackRule {
  createdAt: Date;
  /** The minimum order total that earns the cashback. */
  orderAmount: number;
  cashback: number;
  /** How many times one user can earn it. */
  perUser: number;
}
