/*
 * Remembers in `localStorage`, as a JSON list under one key, which users have accepted the
 * agreement on which host.
 */
import { Launcher } from './launcher';

const KEY = 'QV_AGREEMENT';

function readAcceptances(): string[] {
  try {
    const stored = JSON.parse(localStorage.getItem(KEY) ?? '[]');
    // Stored data that isn't a list counts as no acceptance, and the next acceptance overwrites
    // it.
    return Array.isArray(stored) ? stored : [];
  } catch {
    return [];
  }
}

/** Each user of each server has their own agreement and drafts. */
export function describeSigner(userName: string): string {
  return `${userName}@${Launcher.HOST}`;
}

export function isAgreementAccepted(userName: string): boolean {
  return readAcceptances().includes(describeSigner(userName));
}

export function acceptAgreement(userName: string): void {
  localStorage.setItem(KEY, JSON.stringify([...new Set([...readAcceptances(), describeSigner(userName)])]));
}
