/** "02:30 PM", as slots and deadlines are kept, on the 24-hour clock: "14:30". Undefined for any other text. */
export function to24Hour(text: string | undefined): string | undefined {
  const [, hour, minutes, half] = /^(\d{1,2}):(\d\d) ?([AP]M)$/i.exec(text?.trim() ?? '') ?? [];
  if (!hour || !half) return undefined;
  const hours = (Number(hour) % 12) + (half.toUpperCase() === 'PM' ? 12 : 0);
  return `${String(hours).padStart(2, '0')}:${minutes}`;
}
