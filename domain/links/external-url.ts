/** What somebody has typed into a record, ready to be opened. Undefined: it leads nowhere, or would run as a script. */
export function toSafeExternalUrl(typed: string | undefined): string | undefined {
  const address = typed?.trim();
  if (!address) return undefined;
  if (!/^[a-z][a-z\d+.-]*:/i.test(address)) return `https://${address}`;
  return /^(https?|mailto|tel):/i.test(address) ? address : undefined;
}
