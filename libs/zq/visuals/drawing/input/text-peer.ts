/*
 * Makes a drawn text a keyboard stop: label, element and box are asked of the text on each call,
 * so nothing is cached here. The focus ring is the only state the class itself keeps, and showing,
 * hiding and querying it go through one keeper.
 */
import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import type { TipContent } from '../tooltips/tip-content';
import type { LumoKeyboardNavigable } from './logical-object';
import { RingKeeper } from './ring-keeper';
import { SimpleObjPeer } from './simple-peers';

interface PeerText extends Displayable {
  getTextString(): string;
  getUntruncatedTextString(): string;
}

/** Lets the keyboard come to a text, and people hear it and read all of it. */
export class TextObjPeer extends SimpleObjPeer<{ id?: unknown }> implements LumoKeyboardNavigable {
  readonly #ring = new RingKeeper();

  /** @param container holds the text, and the ring around it */
  constructor(
    private readonly _container: Container,
    private readonly _text: PeerText,
    tooltip?: string | null,
    datatip?: TipContent | null,
    datatipColor?: string | null,
    params?: { id?: unknown } | null,
  ) {
    super(tooltip, datatip, datatipColor, params);
  }

  /**
   * Undefined when there are no params or they carry no id.
   */
  getId(): unknown {
    return this.getParams()?.id;
  }

  getDisplayable(): Displayable {
    return this._text;
  }

  getAriaLabel(): string {
    return this._text.getUntruncatedTextString();
  }

  /**
   * Takes no account of the key pressed: the focus stays on this text.
   */
  getNextNavigable(): this {
    return this;
  }

  /**
   * A null or omitted target means stage coordinates.
   */
  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this._text.getDimensions(target ?? this._text.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this._text.getElem();
  }

  /**
   * Measures in the container's coordinates, not the stage's, because the ring is shown in that
   * container.
   */
  showKeyboardFocusEffect(): void {
    this.#ring.show(this._container, this._text.getDimensions(this._container), 1);
  }

  hideKeyboardFocusEffect(): void {
    this.#ring.hide();
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring.isShown();
  }
}
