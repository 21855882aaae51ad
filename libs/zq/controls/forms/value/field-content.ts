import { ZqObject } from 'zqs/zqcore-base';

/** How an entry stands against what the page does. It loses ground when people go on to something else. */
export class Standing {
  /** Whether it stays while the page gives the same value again. */
  stays = true;
  /** Whether new rules may let it pass by themselves. */
  passes = true;
  /** Whether people have chosen something since. It was another record if the page then gives the value. */
  isInDoubt = false;
  /** Whether the page has given the value, which is about to show in its place. */
  isOver = false;
}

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
  /** That of the entry that was read last. */
  #standing = new Standing();
  /** That of an entry which is still to be read. */
  #nextStanding?: Standing;
  #isYielding = false;
  #isBehind = false;

  /**
   * @param getHeld gives what the field holds now
   * @param isAwaited tells whether the user counts on something that is still being looked up
   */
  constructor(
    private readonly getHeld: () => unknown,
    readonly isAwaited: () => boolean,
  ) {}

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

  /** Whether the user is at an entry that is still to be read. */
  get #isBegun(): boolean {
    return this.isAwaited() || !this.isSame(this.getHeld());
  }

  /** Whether an entry shows in place of the value. */
  get hasEntry(): boolean {
    return this.#isOpen || this.#isBegun;
  }

  /** Whether an entry shows, and stays while the page gives the same value again. */
  get keepsEntry(): boolean {
    return this.hasEntry && this.standing.stays;
  }

  /** That of the entry that was read last. */
  get readStanding(): Standing {
    return this.#standing;
  }

  /** That of the entry that shows. */
  get standing(): Standing {
    this.#nextStanding = this.#isBegun ? (this.#nextStanding ?? new Standing()) : undefined;
    return this.#nextStanding ?? this.#standing;
  }

  /** The page gives its value, which shows a little later. */
  noteValue(): void {
    const standings = [this.#isOpen && this.#standing, this.#isBegun && this.standing];
    for (const standing of standings) {
      if (!standing) continue;
      standing.isOver = !standing.stays;
      standing.passes &&= !standing.isInDoubt;
    }
  }

  /** The page has people see what is wrong with the entry, after whatever they have pressed. */
  renew(): void {
    if (!this.standing.isOver) Object.assign(this.standing, new Standing());
  }

  isSame(entry: unknown): boolean {
    return ZqObject.compareValues(entry, this.#entry);
  }

  /** Takes in what the user entered, or enters again. */
  open(entry: unknown): void {
    this.#isUntouched &&= this.isSame(entry);
    // One that is read only after people have gone on was there before.
    if (!this.isSame(entry)) this.#standing = this.#nextStanding ?? new Standing();
    this.#nextStanding = undefined;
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

  /** The user has given up an entry that was still to be read. The next one stands for itself. */
  giveUp(): void {
    this.#nextStanding = undefined;
  }

  /** Takes note of what the field shows now by itself. */
  settle(): void {
    this.#entry = this.getHeld();
    this.#standing = new Standing();
    this.#nextStanding = undefined;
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
    const isAtEntry = this.#isOpen || !this.isSame(this.getHeld());
    this.#isBehind = this.#isYielding && isAtEntry && !this.standing.isOver;
    return !this.#isBehind;
  }
}
