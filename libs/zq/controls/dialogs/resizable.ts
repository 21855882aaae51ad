/*
 * Puts drag handles into an element and turns a drag on one of them into new left, top, width and
 * height styles. The press measures the start box, the area to stay in and the followers once.
 * Each move computes a new box from that start box, resizes the followers, writes the changed
 * sides and reports them to the callbacks. All handles share one abort signal, which ends their
 * listening on destruction.
 */
import $ from 'zqs/zqjquery';
import { followDrags } from 'zqs/zqpointerdrag';
import { type ElementOrCollection, toElement } from 'zqs/zqpopupcore';
import { type AlsoResize, findFollowers, resizeFollowers } from './also-resized';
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
  /** Where the element must stay: "document", "parent", a selector or an element. Default: "document". */
  containment?: string | ElementOrCollection;
  alsoResize?: AlsoResize;
  /** A selector. A press inside such an element starts no resize. */
  cancel?: string;
  disabled?: boolean;
  start?: Callback;
  resize?: Callback;
  stop?: Callback;
}

const CLASSES = ['zq-resizable', 'zq-resizable-disabled', 'zq-resizable-resizing'];
const [RESIZABLE_CLASS, DISABLED_CLASS, RESIZING_CLASS] = CLASSES;

/** Lets the user resize an element by handles on its edges and corners. */
export class zqResizable {
  /**
   * Its signal goes to followDrags for each handle, so a single abort reaches them all.
   */
  readonly #listening = new AbortController();
  readonly #handles: HTMLElement[];

  constructor(
    private readonly element: HTMLElement,
    private readonly options: ResizableOptions,
  ) {
    element.classList.add(RESIZABLE_CLASS);
    element.classList.toggle(DISABLED_CLASS, options.disabled === true);
    // With "e, s" the space must go, as the axis becomes the end of a class name.
    this.#handles = options.handles.split(',').map((axis) => this.#makeHandle(axis.trim() as Axis));
    // Around the content of a dialog, where the element itself would put them.
    Element.prototype.append.call(element, ...this.#handles);
  }

  /**
   * The left, top, width and height that drags have written stay on the element.
   */
  destroy(): void {
    this.#listening.abort();
    for (const handle of this.#handles) handle.remove();
    this.element.classList.remove(...CLASSES);
  }

  #makeHandle(axis: Axis): HTMLElement {
    const handle = document.createElement('div');
    handle.className = `zq-resizable-handle zq-resizable-${axis}`;
    const { options } = this;
    // The start step fills these four for the others, so it must run before move and end.
    let start: Box;
    let box: Box;
    let area: Box;
    let followers: ReturnType<typeof findFollowers>;
    const report = (name: 'start' | 'resize' | 'stop', event: PointerEvent) =>
      options[name]?.(event, toDetail(start, box));
    const steps = {
      canStart: ({ target }: PointerEvent) =>
        !options.disabled && !(options.cancel && (target as Element).closest(options.cancel)),
      start: (event: PointerEvent) => {
        start = this.#getBox();
        // Until the first move both are the same box, so a press without a move reports equal
        // original and current values at its stop.
        box = start;
        area = this.#getArea();
        followers = options.alsoResize ? findFollowers(this.element, options.alsoResize) : [];
        this.element.classList.add(RESIZING_CLASS);
        report('start', event);
      },
      move: (x: number, y: number, event: PointerEvent) => {
        const previous = box;
        // The way is added to the start box, so it must count from the press: at width 100, x = 5
        // and then x = 8 give 105 and then 108.
        box = resizeBox(start, axis, { x, y }, options, area, event.shiftKey);
        resizeFollowers(followers, start, box);
        if (this.#write(box, previous)) report('resize', event);
      },
      end: (event: PointerEvent) => {
        this.element.classList.remove(RESIZING_CLASS);
        report('stop', event);
      },
    };
    followDrags(handle, steps, this.#listening.signal);
    return handle;
  }

  #getBox(): Box {
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } = this.element;
    return { left: offsetLeft, top: offsetTop, width: offsetWidth, height: offsetHeight };
  }

  /** In the coordinates in which the element stands. */
  #getArea(): Box {
    const origin = (this.element.offsetParent ?? document.documentElement).getBoundingClientRect();
    const container = this.#getContainer();
    const { left, top } = container.getBoundingClientRect();
    const { scrollWidth, scrollHeight } = container;
    // Viewport positions become offsets from the offset parent, as style.left needs them: a
    // container at 50 with an origin at 20 starts at 30. The scroll size also counts content that
    // is scrolled out of sight.
    return { left: left - origin.left, top: top - origin.top, width: scrollWidth, height: scrollHeight };
  }

  #getContainer(): Element {
    const { containment = 'document' } = this.options;
    // A missing parent and a selector without a match end at the root element, too.
    const container =
      containment === 'parent'
        ? this.element.parentElement
        : typeof containment === 'string'
          ? $(document).find(containment)[0]
          : toElement(containment);
    // "document" is no element of the page.
    return container ?? document.documentElement;
  }

  /** Answers false when nothing has changed. */
  #write(box: Box, previous: Box): boolean {
    const changed = (Object.keys(box) as (keyof Box)[]).filter((name) => box[name] !== previous[name]);
    // Sides that stay are not written: the handle "e" leaves left and top to whatever places the
    // element.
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
