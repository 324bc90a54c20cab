/*
 * Converts between the three stored settings documents and one flat form, and holds the rules of
 * that form. toForm fills every field, so that the form has no missing values, and toChanges sends
 * only edited fields back to the document they came from. Both have to agree on names and on the
 * phone prefix: what one takes off or renames, the other must restore.
 */
import { hidden, max, maxLength, min, required, validate, type SchemaFn } from '@angular/forms/signals';
import type { AppSettings, InvoiceSettings } from '#domain/settings/shop-documents';
import type { StoreSettings } from '#domain/settings/store-settings';
import { internationalNumber } from '#domain/user/phone-number';
import { MAX_RICH_TEXT_LENGTH, MAX_TEXT_LENGTH } from '#domain/text/text-limits';
import type { Topics } from '#app/bus/topics';
import { shrinkImage } from '#app/platform/device/device-camera';

/**
 * A key is absent until its document has arrived, and toForm accepts any combination of them.
 */
export interface StoreDocuments {
  store?: Partial<StoreSettings>;
  invoice?: Partial<InvoiceSettings>;
  app?: Partial<AppSettings>;
}

/**
 * Derived from the function, so a field added there also becomes part of the type that the rules
 * and toChanges use.
 */
export type StoreForm = ReturnType<typeof toForm>;

/** Enough for print at the size of a logo. Both images are stored inside one document. */
const MAX_INVOICE_IMAGE_PX = 800;

/**
 * Missing documents and fields get empty values, which makes the result for no documents usable as
 * the form's defaults. Comments are the special case: on without a store document, but off if
 * there is one that lacks the field. With the code +971, the number +971501234567 becomes
 * 501234567; a number with another prefix stays whole.
 */
export function toForm({ store, invoice, app }: StoreDocuments, countryCode: string) {
  const phone = store?.storePhone ?? '';
  // An empty address of an image counts as no image, just like a missing one.
  const toImage = (url?: string): { url?: string } => (url ? { url } : {});
  return {
    storeName: store?.storeName ?? '',
    storePhone: phone.startsWith(countryCode) ? phone.slice(countryCode.length) : phone,
    address: store?.storeAddress?.address ?? '',
    city: store?.storeAddress?.city ?? '',
    state: store?.storeAddress?.state ?? '',
    stateCode: store?.storeAddress?.stateCode ?? '',
    lat: store?.storeAddress?.lat ?? null,
    lng: store?.storeAddress?.lng ?? null,
    welcomeMsg: store?.welcomeMsg ?? '',
    allowComment: store ? !!store.allowComment : true,
    commentMsg: store?.commentMsg ?? '',
    shopLogo: toImage(invoice?.shopLogo),
    signature: toImage(invoice?.signature),
    playstoreUrl: app?.playstoreUrl ?? '',
    appStoreUrl: app?.appStoreUrl ?? '',
    facebookUrl: store?.facebookUrl ?? '',
    twitterUrl: store?.twitterUrl ?? '',
    instagramUrl: store?.instagramUrl ?? '',
    youtubeUrl: store?.youtubeUrl ?? '',
    shopInactive: store?.shopInactive ?? false,
    inactiveMsg: store?.inactiveMsg ?? '',
    offerMsg: store?.offerMsg ?? '',
    contactName: store?.externalContact?.name ?? '',
    contactLink: store?.externalContact?.link ?? '',
  };
}

export const storeRules: SchemaFn<StoreForm> = form => {
  const { storeName, storePhone, address, city, lat, lng, welcomeMsg, commentMsg, inactiveMsg } = form;
  // Each message matters only while its switch is on. Hiding the comment message also keeps it
  // from counting as missing in the check of the whole form below.
  hidden(commentMsg, { when: ({ valueOf }) => !valueOf(form.allowComment) });
  hidden(inactiveMsg, { when: ({ valueOf }) => !valueOf(form.shopInactive) });
  const requiredFields = [storeName, storePhone, welcomeMsg, commentMsg];
  for (const field of requiredFields) required(field);
  // Set on the whole form, so that it shows once, in the save bar.
  validate(form, ({ stateOf }) =>
    requiredFields.map(field => stateOf(field)).some(field => !field.hidden() && !field.value())
      ? { kind: 'required', message: 'ADMIN_SETTINGS.please_fill_all_the_details' }
      : undefined,
  );
  const links = [
    form.playstoreUrl,
    form.appStoreUrl,
    form.facebookUrl,
    form.twitterUrl,
    form.instagramUrl,
    form.youtubeUrl,
    form.contactLink,
  ];
  for (const field of [storeName, address, city, welcomeMsg, commentMsg, inactiveMsg, ...links])
    maxLength(field, MAX_TEXT_LENGTH);
  maxLength(form.offerMsg, MAX_RICH_TEXT_LENGTH);
  // Degrees of latitude, and of longitude below. Neither is among the required fields, so a shop
  // can go without coordinates.
  min(lat, -90);
  max(lat, 90);
  min(lng, -180);
  max(lng, 180);
};

/** Splits the edited fields into the changes to the store, invoice and app documents. */
export async function toChanges(
  changes: Partial<StoreForm>,
  countryCode: string,
): Promise<Topics['admin-settings:saveSettingsData']> {
  // Whatever is not named here or in the next step ends up in the store document. A new field of
  // another document has to be taken out here, or it is saved in the wrong place.
  const { storePhone, shopLogo, signature, playstoreUrl, appStoreUrl, ...others } = changes;
  const {
    address,
    city,
    state,
    stateCode,
    lat,
    lng,
    contactName: name,
    contactLink: link,
    ...store
  } = others;
  // The form is flat but these fields are stored in nested objects. If only the city was edited,
  // to Kochi, this gives { city: 'Kochi' } and the other parts of the address are not sent.
  const storeAddress = withoutMissing({ address, city, state, stateCode, lat, lng });
  const externalContact = withoutMissing({ name, link });
  // A removed image has no address and becomes empty text, which replaces the stored one.
  const toDataUrl = async ({ url }: { url?: string }) => (url ? shrinkImage(url, MAX_INVOICE_IMAGE_PX) : '');
  // The order is store, invoice, app, as the message expects. The tests differ on purpose of the
  // values: an image is an object, so even a removed one passes and is sent as empty text, while a
  // link is compared with undefined because a cleared link is empty text and must be sent too.
  return [
    {
      ...store,
      ...(storeAddress && { storeAddress }),
      ...(externalContact && { externalContact }),
      ...(storePhone && { storePhone: internationalNumber(storePhone, countryCode) }),
    },
    {
      ...(shopLogo && { shopLogo: await toDataUrl(shopLogo) }),
      ...(signature && { signature: await toDataUrl(signature) }),
    },
    {
      ...(playstoreUrl !== undefined && { playstoreUrl }),
      ...(appStoreUrl !== undefined && { appStoreUrl }),
    },
  ];
}

/** Returns the fields that have a value, and undefined without any: an empty object would clear the stored one. */
function withoutMissing<T extends object>(fields: T): Partial<T> | undefined {
  // Only undefined means "not edited". Empty text and null pass, so clearing a city or a
  // coordinate is saved.
  const entries = Object.entries(fields).filter(([, value]) => value !== undefined);
  return entries.length ? (Object.fromEntries(entries) as Partial<T>) : undefined;
}
