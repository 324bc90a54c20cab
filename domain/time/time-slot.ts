/** A delivery time window: "09:00 AM" to "12:00 PM". */
export interface TimeSlot {
  start: string;
  end: string;
}
