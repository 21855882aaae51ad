/** Digits and years are those of all other texts, whichever the browser would take for the language. */
const TIME = { hour: '2-digit', minute: '2-digit', numberingSystem: 'latn', calendar: 'gregory' } as const;
const DAY = { day: '2-digit', month: '2-digit', year: '2-digit' } as const;

/** When something happened: the time alone for today. */
export function formatTimestamp(value: string, locale?: string): string {
  const time = new Date(value);
  const isToday = time.toDateString() === new Date().toDateString();
  return new Intl.DateTimeFormat(locale, isToday ? TIME : { ...DAY, ...TIME }).format(time);
}
