/** How many the counter goes up to: by the shop's limit, and by what is there. Stock of "0" or "" sets no limit. */
export const largestQuantity = (maxQty: number | null | undefined, stock: string | undefined): number =>
  Math.min(maxQty || Infinity, Number(stock) || Infinity);
