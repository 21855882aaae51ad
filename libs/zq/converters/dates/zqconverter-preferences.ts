/** The date and time forms that the user prefers to those of the locale. */
export interface DateTimePreferences {
  dateStyle?: { short?: string };
  timeStyle?: { short?: string };
  timeZone?: string;
}

let preferences: Readonly<DateTimePreferences> = {};

export function getDateTimePreferences(): Readonly<DateTimePreferences> {
  return preferences;
}

/** Keeps the record itself and freezes it: for other preferences, give another one. */
export function setDateTimePreferences(newPreferences: DateTimePreferences): void {
  preferences = Object.freeze(newPreferences);
}
