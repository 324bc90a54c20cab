import { isText, listOf } from '#backend/engine/access/validators';

/** A service link holds a copy of the service, including its formatted description. */
const MAX_LINK_LENGTH = 150_000;

const isIdList = listOf(isText, 500);

/** Validates a `BannerLink`: the app reads these fields without checking them. */
export function isLink(value: unknown): boolean {
  if (typeof value !== 'object' || !value) return false;
  const { type, id = '', ids = [], name = '', categoryId = '', url = '' } = value as Record<string, unknown>;
  return (
    [type, name, categoryId, url].every(isText) &&
    (isText(id) || isIdList(id)) &&
    isIdList(ids) &&
    JSON.stringify(value).length <= MAX_LINK_LENGTH
  );
}
