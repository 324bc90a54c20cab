/** Normalizes a user-entered URL. Returns undefined if it is empty or has an unsafe scheme such as javascript:. */
export function toSafeExternalUrl(input: string | undefined): string | undefined {
  const url = input?.trim();
  if (!url) return undefined;
  if (!/^[a-z][a-z\d+.-]*:/i.test(url)) return `https://${url}`;
  return /^(https?|mailto|tel):/i.test(url) ? url : undefined;
}
