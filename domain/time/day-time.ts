/** Converts a stored time such as "02:30 PM" to "14:30". Returns undefined for any other format. */
export function to24Hour(text: string | undefined): string | undefined {
  const [, hour, minutes, meridiem] = /^(\d{1,2}):(\d\d) ?([AP]M)$/i.exec(text?.trim() ?? '') ?? [];
  if (!hour || !meridiem) return undefined;
  const hours = (Number(hour) % 12) + (meridiem.toUpperCase() === 'PM' ? 12 : 0);
  return `${String(hours).padStart(2, '0')}:${minutes}`;
}
