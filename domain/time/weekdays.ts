/** The English weekday names that schedules store. */
export const weekdays = ['Sunday', 'Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday'];

/** Puts weekdays in the order in which schedules store them. */
export const sortWeekdays = (days: readonly string[]): string[] => weekdays.filter(day => days.includes(day));
