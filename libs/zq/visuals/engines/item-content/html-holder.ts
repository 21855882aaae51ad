/** The attributes by which a `foreignObject` says where it stands in the group around it. */
const NAMES = ['x', 'y', 'width', 'height', 'transform'] as const;

const readPlace = (element: Element) => NAMES.map((name) => element.getAttribute(name));

/**
 * A `foreignObject` that says where it stands in the whole drawing, and takes back by as much what the groups around it do.
 * So its content stays where it was, and is measured as before.
 */
export class HtmlHolder {
  /** As the page has written it. */
  readonly #own: (string | null)[];
  #written: (string | null)[];
  readonly #left: number;
  readonly #top: number;
  #x?: number;
  #y?: number;

  /** @param zoom that of the page */
  constructor(
    private readonly element: SVGForeignObjectElement,
    readonly zoom: number,
  ) {
    this.#own = this.#written = readPlace(element);
    const { x, y, width, height } = element;
    this.#left = x.baseVal.value;
    this.#top = y.baseVal.value;
    width.baseVal.value *= zoom;
    height.baseVal.value *= zoom;
    element.style.zoom = String(zoom);
  }

  /** Whether the page has written another place since then. */
  isOutdated(): boolean {
    return String(readPlace(this.element)) !== String(this.#written);
  }

  /** Both in pixels of the content, from the corner of the drawing. */
  moveTo(x: number, y: number): void {
    if (x === this.#x && y === this.#y) return;
    this.#x = x;
    this.#y = y;
    const { element, zoom } = this;
    element.x.baseVal.value = x * zoom;
    element.y.baseVal.value = y * zoom;
    const back = `translate(${this.#left - x},${this.#top - y}) scale(${1 / zoom})`;
    element.setAttribute('transform', `${this.#own[4] ?? ''} ${back}`);
    this.#written = readPlace(element);
  }

  /** Brings back what the page has written, and leaves what it has written since then. */
  release(): void {
    const { element } = this;
    element.style.zoom = '';
    for (const [i, value] of readPlace(element).entries()) {
      const own = this.#own[i];
      if (value !== this.#written[i]) continue;
      if (own === null) element.removeAttribute(NAMES[i]);
      else element.setAttribute(NAMES[i], own);
    }
  }
}
