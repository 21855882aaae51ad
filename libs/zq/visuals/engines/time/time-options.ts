import type { Context, CSSStyle } from 'zqs/zqlumo-toolkit';

/** A time in milliseconds, or as a text of ISO 8601. */
export type Time = number | string | Date;

/** What all views of time can be told. */
export interface TimeOptions {
  /** The whole range. */
  start?: Time;
  end?: Time;
  /** The part of it that is in view. What lies outside of the range counts as missing. */
  viewportStart?: Time | null;
  viewportEnd?: Time | null;
  /** What dragging does. Default: "pan". */
  dragMode?: 'pan' | 'select' | null;
  selectionMode?: string;
  animationOnDisplay?: string;
  animationOnDataChange?: string;
  _resources?: Record<string, unknown>;
}

/** What a component has read from its options. */
export interface ParsedTimeOptions {
  /** Milliseconds. */
  start: number;
  end: number;
  inlineStyle?: CSSStyle | null;
  /** Whether there is a scrollbar along time, and one across it. */
  timeDirScrollbar?: 'on' | 'off' | null;
  contentDirScrollbar?: 'on' | 'off' | null;
}

/** The milliseconds of a time, also of a text of digits; nothing for what is none. */
export function toTime(context: Context, value: unknown): number | null {
  const time = typeof value === 'string' ? readText(context, value) : value;
  const milliseconds = time instanceof Date ? time.getTime() : time;
  return typeof milliseconds === 'number' && Number.isFinite(milliseconds) ? milliseconds : null;
}

function readText(context: Context, text: string): Date | number | null {
  const convert = context.getLocaleHelpers?.().isoToDateConverter as ((iso: string) => Date) | undefined;
  // Four digits are a year.
  if (/^\s*-?\d{5,}\s*$/.test(text)) return Number(text);
  try {
    return convert ? convert(text) : new Date(text);
  } catch {
    return null;
  }
}
