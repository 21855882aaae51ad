import { followDrags } from './pointer-drag';
import { type Axis, type Box, resizeBox, type SizeLimits } from './resized-box';

interface Position {
  left: number;
  top: number;
}

interface Size {
  width: number;
  height: number;
}

/** What the callbacks get to know about a resize. */
export interface ResizeDetail {
  originalPosition: Position;
  originalSize: Size;
  position: Position;
  size: Size;
}

type Callback = (event: PointerEvent, detail: ResizeDetail) => void;

export interface ResizableOptions extends SizeLimits {
  /** The handles, separated by commas: n, e, s, w, se, sw, ne, nw. */
  handles: string;
  /** Where the element must stay: the document, its parent or another element. */
  containment?: 'document' | 'parent' | HTMLElement;
  start?: Callback;
  resize?: Callback;
  stop?: Callback;
}

const RESIZING_CLASS = 'zq-resizable-resizing';

/** Lets the user resize an element by handles on its edges and corners. */
export class zqResizable {
  readonly #listening = new AbortController();
  readonly #handles: HTMLElement[];

  constructor(
    private readonly element: HTMLElement,
    private readonly options: ResizableOptions,
  ) {
    element.classList.add('zq-resizable');
    this.#handles = options.handles.split(',').map((axis) => this.#makeHandle(axis.trim() as Axis));
    element.append(...this.#handles);
  }

  destroy(): void {
    this.#listening.abort();
    for (const handle of this.#handles) handle.remove();
    this.element.classList.remove('zq-resizable', RESIZING_CLASS);
  }

  #makeHandle(axis: Axis): HTMLElement {
    const handle = document.createElement('div');
    handle.className = `zq-resizable-handle zq-resizable-${axis}`;
    let start: Box;
    let box: Box;
    let area: Box;
    const report = (name: 'start' | 'resize' | 'stop', event: PointerEvent) =>
      this.options[name]?.(event, toDetail(start, box));
    followDrags(
      handle,
      {
        start: (event) => {
          start = this.#getBox();
          box = start;
          area = this.#getArea();
          this.element.classList.add(RESIZING_CLASS);
          report('start', event);
        },
        move: (x, y, event) => {
          const previous = box;
          box = resizeBox(start, axis, { x, y }, this.options, area, event.shiftKey);
          if (this.#write(box, previous)) report('resize', event);
        },
        end: (event) => {
          this.element.classList.remove(RESIZING_CLASS);
          report('stop', event);
        },
      },
      this.#listening.signal,
    );
    return handle;
  }

  #getBox(): Box {
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = this.element;
    return { left: offsetLeft, top: offsetTop, width: offsetWidth, height: offsetHeight };
  }

  /** In the coordinates in which the element stands. */
  #getArea(): Box {
    const { containment = 'document' } = this.options;
    const parent = this.element.offsetParent ?? document.documentElement;
    const origin = parent.getBoundingClientRect();
    const container = containment === 'parent' ? this.element.parentElement : containment;
    if (!(container instanceof HTMLElement)) {
      const { scrollWidth, scrollHeight } = document.documentElement;
      const { left, top } = document.documentElement.getBoundingClientRect();
      return { left: left - origin.left, top: top - origin.top, width: scrollWidth, height: scrollHeight };
    }
    const { left, top } = container.getBoundingClientRect();
    const { scrollWidth, scrollHeight } = container;
    return { left: left - origin.left, top: top - origin.top, width: scrollWidth, height: scrollHeight };
  }

  /** Answers false when nothing has changed. */
  #write(box: Box, previous: Box): boolean {
    const changed = (Object.keys(box) as (keyof Box)[]).filter((name) => box[name] !== previous[name]);
    for (const name of changed) this.element.style[name] = `${box[name]}px`;
    return changed.length > 0;
  }
}

function toDetail(start: Box, box: Box): ResizeDetail {
  const toPosition = ({ left, top }: Box) => ({ left, top });
  const toSize = ({ width, height }: Box) => ({ width, height });
  return {
    originalPosition: toPosition(start),
    originalSize: toSize(start),
    position: toPosition(box),
    size: toSize(box),
  };
}
