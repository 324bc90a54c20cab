import type { AppointmentPlan, PriceListEntry, Product } from '#domain/product/product';

/** Builds the appointment modal's inputs: the item to book and its available schedules. */
export function buildBooking(productId: string, product: Product, price: number, pack?: PriceListEntry) {
  const { single, variant = [] } = product.appointment?.schedules ?? {};
  const plan: AppointmentPlan | undefined = pack ? variant.find(({ name }) => name === pack.weight) : single;
  return {
    item: {
      id: productId,
      name: product.prodName,
      coverPic: product.coverPic,
      price,
      ...(pack && { variant: pack.weight }),
    },
    vendor: { id: product.vendorId ?? '' },
    maxDays: plan?.maxDays ?? 0,
    schedules: plan?.schedules ?? [],
  };
}
