import type { Rectangle } from '../geometry/rectangle';
import type { Container } from '../scene/container';
import type { Displayable } from '../scene/displayable';
import { addMargin } from '../scene/measuring';
import { KeyboardFocusEffect } from '../shapes/focus-ring';
import type { TipContent } from '../tooltips/tip-content';
import type { LumoKeyboardNavigable } from './logical-object';
import { SimpleObjPeer } from './simple-peers';

interface PeerText extends Displayable {
  getTextString(): string;
  getUntruncatedTextString(): string;
}

/** Lets the keyboard come to a text, and people hear it and read all of it. */
export class TextObjPeer extends SimpleObjPeer<{ id?: unknown }> implements LumoKeyboardNavigable {
  #ring: KeyboardFocusEffect | null = null;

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

  getId(): unknown {
    return this.getParams()?.id;
  }

  getDisplayable(): Displayable {
    return this._text;
  }

  getAriaLabel(): string {
    return this._text.getUntruncatedTextString();
  }

  getNextNavigable(): this {
    return this;
  }

  getKeyboardBoundingBox(target?: Displayable | null): Rectangle {
    return this._text.getDimensions(target ?? this._text.getCtx().getStage());
  }

  getTargetElem(): Element {
    return this._text.getElem();
  }

  showKeyboardFocusEffect(): void {
    const bounds = addMargin(this._text.getDimensions(this._container), 1);
    this.#ring ??= new KeyboardFocusEffect(this._text.getCtx(), this._container, bounds);
    this.#ring.show();
  }

  hideKeyboardFocusEffect(): void {
    this.#ring?.hide();
    this.#ring = null;
  }

  isShowingKeyboardFocusEffect(): boolean {
    return this.#ring !== null;
  }
}
