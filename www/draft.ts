import { describeSigner } from './agreement';
import App from './app';

/**
 * What a user has typed for a record and not sent yet. It waits on the phone until the record is opened again, also
 * when the session ends or the phone closes the app meanwhile.
 */
export class Draft<T> {
  readonly #key: string;

  /** @param name tells what was typed, and for which record */
  constructor(name: string) {
    this.#key = `QV_DRAFT ${name} ${describeSigner(App.iotUser.userName)}`;
  }

  read(): T | undefined {
    try {
      return JSON.parse(localStorage.getItem(this.#key) ?? 'null') ?? undefined;
    } catch {
      return undefined;
    }
  }

  /** Without content, the draft is done with. */
  write(content?: T): void {
    if (content) localStorage.setItem(this.#key, JSON.stringify(content));
    else localStorage.removeItem(this.#key);
  }
}
