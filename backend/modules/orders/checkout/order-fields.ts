import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Region } from '#domain/region/region';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { nullable, isNumber, isObject, isText } from '#backend/engine/access/validators';

/** Who orders, and how it begins: nobody has confirmed, numbered or paid it yet. */
export async function initialOrderFields(sent: Order, id: string, user: WithId<User>, tx: Transaction) {
  const { region: named, msgId, autoConfirmOrder, metaData } = sent;
  const [region] = named
    ? await tx.list<Region>('features/multiRegion/regions', {
        where: [
          ['name', '==', named],
          ['active', '==', true],
        ],
        limit: 1,
      })
    : [];
  // Other records are called after the order, and a longer name would not fit there.
  if (!isId(id)) throw new ApiError('invalid', 'An order cannot be called like that');
  // The note that tells of the order must not take the place of another one.
  if (!isId(msgId) || (await tx.read(`chats/${user.id}/messages/${msgId}`)))
    throw new ApiError('invalid', 'The order needs a note of its own');
  const isPaidAtOnce = autoConfirmOrder === true;
  return {
    orderId: null,
    status: 'Pending',
    createdAt: tx.now,
    userId: user.id,
    userName: user.name,
    msgId,
    discount: 0,
    region: region?.name ?? '',
    vendorId: region?.vendorId ?? '',
    autoConfirmOrder: isPaidAtOnce,
    metaData: { source: metaData?.source === 'android' ? 'android' : 'ios', inventoryManaged: true },
    payment: { completed: false, mode: null, details: null, ...(isPaidAtOnce && { status: 'pending' }) },
  } satisfies Partial<Order>;
}

type Contacts = Pick<Order, 'address' | 'billingAddress' | 'customerGstNo'>;

export function parseContacts({ address, billingAddress, customerGstNo }: Order): Contacts {
  if (![address, billingAddress].every(isAddress) || !isText(customerGstNo))
    throw new ApiError('invalid', 'An order needs its addresses');
  return { address, billingAddress, customerGstNo };
}

/** Agents are led there. */
export const deliveryPosition = ({ lat, lng }: Address): Pick<Order, 'deliveryLatLng'> =>
  lat === null || lng === null ? {} : { deliveryLatLng: { lat, lng } };

/** Only what was uploaded for this very order: the shop's people open it. */
export async function verifyAttachments(
  { uploadedDoc }: Order,
  id: string,
  tx: Transaction,
): Promise<Pick<Order, 'uploadedDoc'>> {
  if (!uploadedDoc) return {};
  const { name, uploads } = uploadedDoc;
  const { urls = [] } = (await tx.read<{ urls?: string[] }>(`orderDocuments/${id}`)) ?? {};
  const own = urls.filter(url => Array.isArray(uploads) && uploads.some(upload => upload?.url === url));
  if (!isText(name) || own.length !== uploads?.length)
    throw new ApiError('invalid', 'These documents do not belong to the order');
  return { uploadedDoc: { name, uploads: own.map(url => ({ url })) } };
}

const isId = (value: unknown) => typeof value === 'string' && /^[\w-]{1,100}$/.test(value);

function isAddress(value: unknown): boolean {
  if (!isObject(value)) return false;
  const { name, address, city, state, pincode, phoneNo, lat, lng } = value as Address;
  return [name, address, city, state, pincode, phoneNo].every(isText) && [lat, lng].every(nullable(isNumber));
}
