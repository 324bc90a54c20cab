import type { Product } from './product.ts';

/** Whether a vendor's product still needs approval. Products that staff created have no `approved` and need none. */
export const isAwaitingApproval = ({ approved }: Pick<Product, 'approved'>): boolean => approved === false;
