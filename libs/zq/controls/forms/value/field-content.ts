import { ZqObject } from 'zqs/zqcore-base';

/** What an entry outlives. People end that when they go on to something else. */
export interface Claim {
  /** It stays while the page gives the same value again. */
  stays: boolean;
  /** New rules may let it pass by themselves. */
  passes: boolean;
}

const makeClaim = (): Claim => ({ stays: true, passes: true });

/**
 * What a field holds: its value as it reads, or what its user makes of that. An entry on its way must not be lost, so
 * only the application may replace it.
 */
export class FieldContent {
  /** What the field held when it was last shown or read. */
  #entry: unknown;
  /** Whether the user has entered that, and it hasn't become the value: it is being checked or was refused. */
  #isOpen = false;
  /** Whether the field still holds what it showed of the value. That may say less than the value does. */
  #isUntouched = true;
  #claim = makeClaim();
  /** That of what the user is at, which begins when somebody asks. */
  #typedClaim?: Claim;
  #isOutdated = false;
  #isYielding = false;
  #isBehind = false;

  /** @param getHeld gives what the field holds now */
  constructor(private readonly getHeld: () => unknown) {}

  get entry(): unknown {
    return this.#entry;
  }

  get isOpen(): boolean {
    return this.#isOpen;
  }

  get isUntouched(): boolean {
    return this.#isUntouched;
  }

  /** Whether a value hasn't shown, since the user was at an entry. */
  get isBehind(): boolean {
    return this.#isBehind;
  }

  /** What the entry outlives that shows now. */
  get claim(): Claim {
    if (this.isSame(this.getHeld())) return this.#claim;
    this.#typedClaim ??= makeClaim();
    return this.#typedClaim;
  }

  /** Whether new rules may let the entry pass that was read last. */
  get mayPass(): boolean {
    return this.#claim.passes;
  }

  /** Whether the value is about to show in place of the entry, which counts for nothing any more. */
  get isOutdated(): boolean {
    return this.#isOutdated;
  }

  /** The page gives the value again. */
  noteValue(): void {
    this.#isOutdated ||= !this.claim.stays;
  }

  isSame(entry: unknown): boolean {
    return ZqObject.compareValues(entry, this.#entry);
  }

  /** Takes in what the user entered, or enters again. */
  open(entry: unknown): void {
    this.#isUntouched &&= this.isSame(entry);
    // One that is read only after people have gone on was there before.
    if (!this.isSame(entry)) this.#claim = this.#typedClaim ?? makeClaim();
    this.#typedClaim = undefined;
    this.#entry = entry;
    this.#isOpen = true;
  }

  /** The entry has become the value. */
  accept(): void {
    this.#isOpen = false;
  }

  /** The user is at another entry, which may turn out to be the same. */
  abandon(): void {
    this.#entry = undefined;
    this.#isOpen = false;
  }

  /** Takes note of what the field shows now by itself. */
  settle(): void {
    this.#entry = this.getHeld();
    this.#claim = makeClaim();
    this.#typedClaim = undefined;
    this.#isOutdated = false;
    this.#isOpen = false;
    this.#isUntouched = true;
  }

  /** Lets the caller show a value, except in place of what the user is entering. */
  yieldToUser(show: () => void): void {
    const wasYielding = this.#isYielding;
    this.#isYielding = true;
    try {
      show();
    } finally {
      this.#isYielding = wasYielding;
    }
  }

  /** Whether a value may show now. */
  allowsValue(): boolean {
    this.#isBehind = this.#isYielding && !this.#isOutdated && (this.#isOpen || !this.isSame(this.getHeld()));
    return !this.#isBehind;
  }
}
