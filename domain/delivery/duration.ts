/** Converts days:hours:minutes to hours: "1:2:30" is 26.5. */
export function parseDurationHours(duration: string): number {
  const [days = 0, hours = 0, minutes = 0] = duration.split(':').map(part => Number(part) || 0);
  return 24 * days + hours + minutes / 60;
}
