import type { LatLng } from '../places/geocoding.ts';

export const PICK_DROP_ORDERS = 'features/pickDrop/orders';
export const MAX_PACKAGE_DETAILS_CHARACTERS = 1000;
export const MAX_PACKAGE_WEIGHT_KG = 1000;

export type PickDropStatus = 'pending' | 'picked' | 'delivered' | 'cancelled';

/** "less_than": up to the base weight. "more_than": priced by the stated weight. */
export type WeightType = 'less_than' | 'more_than';

export interface PickDropStop extends LatLng {
  address: string;
}

/** A parcel that an agent carries from one address to another, features/pickDrop/orders/{id}. */
export interface PickDropOrder {
  /** The number shown to users. */
  orderId: number;
  user: { id: string; name: string };
  /** `date` and `time` are display texts: "Sat, Dec 19, 2026" and "07:30 PM". */
  pickup: PickDropStop & { date: string; time: string };
  drop: PickDropStop;
  packageDetails: string;
  /** In kilograms. */
  weight: number;
  delivery: {
    /** Includes tax. */
    cost: number;
    agentId?: string;
    /** The name of the last agent who lost the job after the pickup. See `findParcelHolder`. */
    pickedUpBy?: string;
  };
  status: PickDropStatus;
  payment: { completed: true; mode: 'wallet'; details: object };
  cancelData?: { reason?: string };
  createdAt: Date;
}

/** Returns the name of the agent who has the parcel, if another one has to fetch it from them. */
export const findParcelHolder = ({
  status,
  delivery,
}: Pick<PickDropOrder, 'status' | 'delivery'>): string | undefined =>
  status === 'pending' ? delivery.pickedUpBy : undefined;

/** What a client sends to book a job. */
export interface PickDropRequest extends Pick<
  PickDropOrder,
  'pickup' | 'drop' | 'packageDetails' | 'weight'
> {
  /** Idempotency key: a request that repeats it neither books nor pays again. */
  requestId: string;
  weightType: WeightType;
  /** The price that the customer agreed to. */
  cost: number;
}

export type PickDropResult =
  'created' | 'price-changed' | 'insufficient-balance' | 'pickup-time-passed' | 'shop-closed';

/** The step that an agent can take from each open status. */
export const nextPickDropStatus: Partial<Record<PickDropStatus, PickDropStatus>> = {
  pending: 'picked',
  picked: 'delivered',
};
