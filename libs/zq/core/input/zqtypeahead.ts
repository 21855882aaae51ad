/** Milliseconds after which another letter begins a new word. */
const TYPING_PAUSE = 700;

/** Finds items by the first letters of their texts, as people type them. */
export class TypeAhead<Item> {
  #typed = '';
  #lastTyped = 0;

  constructor(private readonly getText: (item: Item) => string) {}

  /** The next item that begins with what has been typed; none for keys that write nothing. */
  find(event: KeyboardEvent, items: readonly Item[], current?: Item): Item | undefined {
    if (event.key.length !== 1 || event.ctrlKey || event.metaKey || event.altKey) return undefined;
    // When the key was pressed: a busy page hears of it late.
    const isNewWord = event.timeStamp - this.#lastTyped > TYPING_PAUSE;
    this.#typed = (isNewWord ? '' : this.#typed) + event.key.toLocaleLowerCase();
    this.#lastTyped = event.timeStamp;
    const start = current ? items.indexOf(current) + (isNewWord ? 1 : 0) : 0;
    const inOrder = [...items.slice(start), ...items.slice(0, start)];
    return inOrder.find((item) => this.getText(item).trim().toLocaleLowerCase().startsWith(this.#typed));
  }
}
