/** The step between the times that can be picked. */
interface TimeIncrement {
  hourIncr: number;
  minuteIncr: number;
  secondIncr: number;
  millisecondIncr: number;
}

/** Reads a text such as "00:15:00:000": hours, minutes, seconds and milliseconds. */
export function splitTimeIncrement(text: string): TimeIncrement {
  const fields = text.split(':');
  if (fields.length !== 4) throw new Error('timeIncrement value should be in the format of hh:mm:ss:SSS');
  const [hourIncr, minuteIncr, secondIncr, millisecondIncr] = fields.map((field) =>
    Number.parseInt(field, 10),
  );
  if (hourIncr + minuteIncr + secondIncr + millisecondIncr === 0) {
    throw new Error('timeIncrement must have a non 00:00:00:000 value');
  }
  return { hourIncr, minuteIncr, secondIncr, millisecondIncr };
}

/** Whole minutes, of which there is at least one: nothing shorter can be picked. */
export function getIncrementMinutes(text = '00:01:00:000'): number {
  const { hourIncr, minuteIncr } = splitTimeIncrement(text);
  return Math.max(1, hourIncr * 60 + minuteIncr) || 1;
}

/** The phone's pickers only know steps within an hour. */
export function getMinuteInterval(text?: string): number {
  const minutes = getIncrementMinutes(text);
  return minutes < 60 ? minutes : 1;
}
