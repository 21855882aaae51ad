export type DropEffect = DataTransfer['dropEffect'];
type EffectAllowed = DataTransfer['effectAllowed'];

/** What listeners may do with the data: write it while the drag starts, read it at the drop, else see its types. */
export type DataMode = 'readwrite' | 'readonly' | 'protected';

/** The element that follows the finger, and the point of it under the finger, in pixels from its corner. */
export interface DragImageSource {
  element: Element;
  offsetX: number;
  offsetY: number;
}

/**
 * The data of one drag. The browser keeps the data itself, but the effects and the image of a data transfer that
 * a script has made can't be set.
 */
export class EmulatedDataTransfer {
  readonly #data = new DataTransfer();
  mode: DataMode = 'readwrite';
  #effectAllowed: EffectAllowed = 'uninitialized';
  dropEffect: DropEffect = 'none';
  image?: DragImageSource;

  get effectAllowed(): EffectAllowed {
    return this.#effectAllowed;
  }

  set effectAllowed(value: EffectAllowed) {
    if (this.mode === 'readwrite') this.#effectAllowed = value;
  }

  get types(): readonly string[] {
    return this.#data.types;
  }

  get items(): DataTransferItemList {
    return this.#data.items;
  }

  get files(): FileList {
    return this.#data.files;
  }

  getData(type: string): string {
    return this.mode !== 'protected' ? this.#data.getData(type) : '';
  }

  setData(type: string, data: string): void {
    if (this.mode === 'readwrite') this.#data.setData(type, data);
  }

  clearData(type?: string): void {
    if (this.mode === 'readwrite') this.#data.clearData(type);
  }

  setDragImage(element: Element, offsetX: number, offsetY: number): void {
    if (this.mode === 'readwrite') this.image = { element, offsetX, offsetY };
  }

  /** Whether the source lets the data be dropped with this effect. */
  allows(effect: DropEffect): boolean {
    const allowed = this.#effectAllowed;
    return allowed === 'uninitialized' || allowed === 'all' || allowed.toLowerCase().includes(effect);
  }
}
