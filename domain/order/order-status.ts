/** What a status says about an order. */
interface StatusTraits {
  /** The shop still has to deliver the order. */
  isOpen: boolean;
  /** The goods are still in the shop. */
  isBeforeDispatch: boolean;
  /** The order was called off: it counts as if it had never been placed. */
  isVoid: boolean;
  /** Every delivered order passes this status, so its timeline shows it in advance. */
  isRegularStep: boolean;
}

/** The order statuses. The regular steps are in the order in which they happen. */
// prettier-ignore
const traits = {
  Pending:    { isOpen: true,  isBeforeDispatch: true,  isVoid: false, isRegularStep: true },
  Rejected:   { isOpen: false, isBeforeDispatch: false, isVoid: true,  isRegularStep: false },
  Confirmed:  { isOpen: true,  isBeforeDispatch: true,  isVoid: false, isRegularStep: true },
  Cancelled:  { isOpen: false, isBeforeDispatch: false, isVoid: true,  isRegularStep: false },
  Dispatched: { isOpen: true,  isBeforeDispatch: false, isVoid: false, isRegularStep: true },
  Delivered:  { isOpen: false, isBeforeDispatch: false, isVoid: false, isRegularStep: true },
  Returned:   { isOpen: false, isBeforeDispatch: false, isVoid: false, isRegularStep: false },
} satisfies Record<string, StatusTraits>;

export type OrderStatus = keyof typeof traits;

export const orderStatuses = Object.keys(traits) as readonly OrderStatus[];

const statusesThat = (trait: keyof StatusTraits): readonly OrderStatus[] =>
  orderStatuses.filter(status => traits[status][trait]);

export const openStatuses = statusesThat('isOpen');
export const closedStatuses = orderStatuses.filter(status => !openStatuses.includes(status));
export const undispatchedStatuses = statusesThat('isBeforeDispatch');
export const voidedStatuses = statusesThat('isVoid');
export const regularSteps = statusesThat('isRegularStep');

export const isOpenOrder = ({ status }: { status: OrderStatus }): boolean => openStatuses.includes(status);

/** Whether the shop has accepted the order and still has to deliver it. */
export const isUnderWay = ({ status }: { status: OrderStatus }): boolean =>
  status !== 'Pending' && openStatuses.includes(status);

/** Whether the shop has accepted the order and still has to dispatch it. */
export const awaitsDispatch = ({ status }: { status: OrderStatus }): boolean =>
  status !== 'Pending' && undispatchedStatuses.includes(status);
