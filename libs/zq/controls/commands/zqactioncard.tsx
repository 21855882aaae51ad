import { Component } from 'preact';
import {
  type Action,
  type Bubbling,
  customElement,
  type MetadataOf,
  type ObservedGlobalProps,
  Root,
  type Slot,
} from 'zqs/zqvcomponent';

export interface ActionCardProps {
  /** The content. */
  children?: Slot;
  /** Raised when the user activates the card. A listener also hears the buttons in it, so compare `event.target`. */
  onZqAction?: Action & Bubbling;
}

declare global {
  interface TorvikComponents {
    /** A card that acts as a whole when it is pressed. */
    'zq-action-card': { props: ActionCardProps };
  }
}

const metadata: MetadataOf<ActionCardProps> = {
  events: { zqAction: { bubbles: true } },
  slots: { '': {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['tabIndex', 'role'] },
};

/** What acts by itself inside a card: clicks and keys there are not for the card. Of a switch, only its box does. */
const OPERABLE = `a[href], button, input, label, select, textarea,
  .zq-form-control:not(.zq-read-only, :has(> .zq-switch)), [role="slider"]:not([aria-readonly="true"]),
  [data-zq-clickthrough="disabled"], .zq-clickthrough-disabled`;

interface ActionCardState {
  isPressed: boolean;
}

@customElement('zq-action-card')
export class ActionCard extends Component<
  ActionCardProps & ObservedGlobalProps<'role' | 'tabIndex'>,
  ActionCardState
> {
  static _metadata = metadata;
  override state = { isPressed: false };
  /** Ahead of the state, which is rendered later than a quick key comes up. */
  #isPressed = false;
  /** Whether the last press was on what acts by itself. */
  #isPressTaken = false;

  override render({ children, tabIndex = 0, role = 'button' }: ActionCard['props']) {
    return (
      <Root
        class={`zq-action-card zq-choosable${this.state.isPressed ? ' zq-active' : ''}`}
        tabIndex={tabIndex}
        role={role}
        onPointerDown={this.#handlePress}
        onClick={this.#handleClick}
        onKeyDown={this.#handleKeyDown}
        onKeyUp={this.#handleKeyUp}
        onBlur={this.#release}
      >
        {children}
      </Root>
    );
  }

  #showPressed(isPressed: boolean): void {
    this.#isPressed = isPressed;
    this.setState({ isPressed });
  }

  readonly #release = () => {
    if (this.#isPressed) this.#showPressed(false);
  };

  readonly #handlePress = (event: PointerEvent) => {
    this.#isPressTaken = isForContent(event);
  };

  readonly #handleClick = (event: MouseEvent) => {
    // A press that ends beside its control, as when a switch is pushed, clicks on what is around both. Scripts don't press.
    const isTaken = event.detail > 0 && this.#isPressTaken;
    if (!isTaken && !isForContent(event)) this.props.onZqAction?.();
  };

  readonly #handleKeyDown = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || !isActivationKey(event)) return;
    // Space would scroll the page.
    event.preventDefault();
    this.#showPressed(true);
  };

  readonly #handleKeyUp = (event: KeyboardEvent) => {
    if (!this.#isPressed || !isActivationKey(event)) return;
    this.#release();
    this.props.onZqAction?.();
  };
}

function isForContent({ target, currentTarget }: Event): boolean {
  const operable = (target as Element).closest(OPERABLE);
  return operable !== null && operable !== currentTarget && (currentTarget as Element).contains(operable);
}

function isActivationKey({ key }: KeyboardEvent): boolean {
  return key === 'Enter' || key === ' ';
}
