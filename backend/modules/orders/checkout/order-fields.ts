import { z } from 'zod';
import { ApiError } from '#domain/cloud/api-error';
import type { WithId } from '#domain/cloud/values';
import type { Order } from '#domain/order/order';
import type { Address } from '#domain/user/address';
import type { User } from '#domain/user/user';
import type { Transaction } from '#backend/engine/store/transaction';
import { nullable, isNumber, isObject, isText } from '#backend/engine/access/validators';
import { isId } from '../../arguments.ts';
import { isOwnNumber } from '../../users/read-contact.ts';

/** Returns the customer fields and initial state of a new order: not yet confirmed, numbered or paid. */
export async function initialOrderFields(submitted: Order, id: string, user: WithId<User>, tx: Transaction) {
  const { msgId, autoConfirmOrder, metaData } = submitted;
  // Other document ids are derived from the order id, and a longer one would not fit in them.
  if (!isId(id)) throw new ApiError('invalid', 'Invalid order id');
  // The order's chat message must not overwrite an existing message.
  if (!isId(msgId) || (await tx.read(`chats/${user.id}/messages/${msgId}`)))
    throw new ApiError('invalid', 'msgId is invalid or already in use');
  const isAutoConfirmed = autoConfirmOrder === true;
  return {
    orderId: null,
    status: 'Pending',
    createdAt: tx.now,
    userId: user.id,
    userName: user.name,
    msgId,
    discount: 0,
    autoConfirmOrder: isAutoConfirmed,
    metaData: { source: metaData?.source === 'android' ? 'android' : 'ios', inventoryManaged: true },
    payment: { completed: false, mode: null, details: null, ...(isAutoConfirmed && { status: 'pending' }) },
  } satisfies Partial<Order>;
}

type Contacts = Pick<Order, 'address' | 'billingAddress' | 'customerGstNo' | 'isPhoneVerified'>;

export async function parseContacts(
  { address, billingAddress, customerGstNo }: Order,
  user: User,
  tx: Transaction,
): Promise<Contacts> {
  if (![address, billingAddress].every(isAddress) || !isText(customerGstNo))
    throw new ApiError('invalid', 'Invalid address, billing address or GST number');
  const isPhoneVerified = await isOwnNumber(address.phoneNo, user, tx);
  return {
    address,
    isPhoneVerified,
    billingAddress,
    customerGstNo,
  };
}

/** The coordinates that the delivery agent navigates to. */
export const deliveryPosition = ({ lat, lng }: Address): Pick<Order, 'deliveryLatLng'> =>
  lat === null || lng === null ? {} : { deliveryLatLng: { lat, lng } };

const uploadsSchema = z.array(z.object({ url: z.string() }));

/** Accepts only files that were uploaded for this order, because staff will open them. */
export async function verifyAttachments(
  { uploadedDoc }: Order,
  id: string,
  tx: Transaction,
): Promise<Pick<Order, 'uploadedDoc'>> {
  if (!uploadedDoc) return {};
  const { name, uploads } = uploadedDoc;
  const { urls = [] } = (await tx.read(`orderDocuments/${id}`)) ?? {};
  const submittedUrls = uploadsSchema.safeParse(uploads).data?.map(({ url }) => url) ?? [];
  const verifiedUrls = urls.filter(url => submittedUrls.includes(url));
  if (!isText(name) || verifiedUrls.length !== uploads?.length)
    throw new ApiError('invalid', 'The documents were not uploaded for this order');
  return { uploadedDoc: { name, uploads: verifiedUrls.map(url => ({ url })) } };
}

export function isAddress(value: unknown): boolean {
  if (!isObject(value)) return false;
  const { name, address, city, state, pincode, phoneNo, lat, lng } = value as Address;
  return [name, address, city, state, pincode, phoneNo].every(isText) && [lat, lng].every(nullable(isNumber));
}
