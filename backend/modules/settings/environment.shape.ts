import { isPlainObject } from '#domain/cloud/canonical-json';
import { builtInEnvironment, type EnvironmentConfig } from '#domain/config/environment';
import { orderStatuses } from '#domain/order/order-status';
import type { AllFieldValidators } from '#backend/engine/access/field-rules';
import { isAmount, isText, listOf, oneOf, type Validator } from '#backend/engine/access/validators';

/** A value of the same type as the built-in one. An object can lack fields, but not have others. */
const isLike =
  (builtIn: unknown): Validator =>
  value =>
    isPlainObject(builtIn)
      ? isPlainObject(value) && Object.entries(value).every(([name, inner]) => isLike(builtIn[name])(inner))
      : typeof value === typeof builtIn;

const builtInFields = Object.fromEntries(
  Object.entries(builtInEnvironment).map(([name, value]) => [name, isLike(value)]),
) as Record<keyof typeof builtInEnvironment, Validator>;

/** Whether JavaScript can format with it. Otherwise every date would fail. */
function isTimeZone(timeZone: unknown): boolean {
  try {
    return isText(timeZone) && !!new Intl.DateTimeFormat('en', { timeZone: timeZone as string });
  } catch {
    return false;
  }
}

const isDigitCount = (value: unknown) => Number.isInteger(value) && Number(value) > 0;

/** settings/environment */
export const environmentFields: AllFieldValidators<EnvironmentConfig> = {
  ...builtInFields,
  timeZone: isTimeZone,
  currencyCode: oneOf(...Intl.supportedValuesOf('currency')),
  defaultCountryCode: value => isText(value) && /^\+[1-9]\d{0,5}$/.test(String(value)),
  phoneLength: value =>
    isDigitCount(value) || (listOf(isDigitCount, 2)(value) && (value as unknown[]).length === 2),
  defaultProductView: oneOf('list', 'grid'),
  allOrderStatuses: listOf(oneOf(...orderStatuses)),
  DEFAULT_APP_LANG: isText,
  productImageLimit: isAmount,
};
