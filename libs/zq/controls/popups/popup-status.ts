import { type ElementOrCollection, toElement } from './popup-options';

export const STATUS = {
  /** The popup was never opened. */
  UNKNOWN: 'unknown',
  OPENING: 'opening',
  OPEN: 'open',
  /** Listeners are asked whether the popup may close. */
  BEFORE_CLOSE: 'beforeClose',
  CLOSING: 'closing',
  CLOSE: 'close',
} as const;

export type PopupStatus = (typeof STATUS)[keyof typeof STATUS];

const statuses = new WeakMap<HTMLElement, PopupStatus>();

export function getStatus(popup: ElementOrCollection): PopupStatus {
  return statuses.get(toElement(popup)) ?? STATUS.UNKNOWN;
}

export function setStatus(popup: ElementOrCollection, status: PopupStatus): void {
  statuses.set(toElement(popup), status);
}
