/** `zq-button-2`: the push button for pages that are rendered, with a context menu of its own. */
import { Component, type ComponentChildren, createRef, toChildArray, type VNode } from 'preact';
import { DomUtils } from 'zqs/zqdomutils';
import { GestureUtils } from 'zqs/zqgestureutils';
import $ from 'zqs/zqjquery';
import { customElement, type MetadataOf, type ObservedGlobalProps, Root, type Slot } from 'zqs/zqvcomponent';
import { _getDisplayOptionClass, type ButtonLook, getChromingClass, LOOK_PROPERTIES } from './button-classes';
import { VMenu } from './virtual-menu';

/**
 * `label` wins over the element's content, and both end up in the same text element. Icons are
 * left out altogether when `display` is "label".
 */
export interface Button2Props extends ButtonLook {
  /** The button's text. Without it, the content of the element is the text. */
  label?: string;
  /** An icon before the label. */
  startIcon?: Slot;
  /** An icon after the label. */
  endIcon?: Slot;
  /** The items of the menu that a right click, a press and hold or Shift+F10 opens. */
  contextMenu?: Slot;
  /** The content. */
  children?: Slot;
}

declare global {
  interface TorvikComponents {
    /** A button that a virtual-DOM tree renders. */
    'zq-button-2': { props: Button2Props };
  }
}

/**
 * `chroming` can also come from a surrounding container, through the consumed binding
 * `containerChroming`. The observed global attributes are handed to the inner button in `render`.
 */
const metadata: MetadataOf<Button2Props> = {
  properties: {
    label: { type: 'string' },
    display: { type: 'string', enumValues: ['all', 'icons', 'label'] },
    chroming: { ...LOOK_PROPERTIES.chroming, binding: { consume: { name: 'containerChroming' } } },
    disabled: { type: 'boolean' },
  },
  slots: { '': {}, startIcon: {}, endIcon: {}, contextMenu: {} },
  extension: { _OBSERVED_GLOBAL_PROPS: ['title', 'aria-label', 'aria-labelledby', 'aria-describedby'] },
};

/**
 * `hover` comes from the mouse alone, `active` from mouse or touch. The two are independent until
 * the mouse leaves, which clears both, so a press dragged off the button doesn't stay shown.
 */
interface Button2State {
  hover: boolean;
  active: boolean;
  derivedTitle?: string;
  /** What asked for the context menu, while it is open. */
  contextMenuTriggerEvent?: Event;
}

/** Without a title and a label, a button that shows only icons has its text for a tooltip. */
type Props = Button2Props &
  ObservedGlobalProps<'title' | 'aria-label' | 'aria-labelledby' | 'aria-describedby'>;

/**
 * The root element carries the look and the listeners, and the inner native button carries title,
 * labels and the disabled state. A context-menu gesture puts its event into the state, which makes
 * `render` mount a `VMenu`. When that menu closes, the event is cleared and the `VMenu` goes
 * again. The tooltip taken from the text is known only after rendering, so it is worked out in the
 * mount and update hooks and causes one more render when it differs.
 */
@customElement('zq-button-2')
export class Button2 extends Component<Props, Button2State> {
  static override defaultProps = { display: 'all', disabled: false } satisfies Button2Props;
  static _metadata = metadata;

  override state: Button2State = { hover: false, active: false };
  readonly #root = createRef<HTMLElement>();
  readonly #button = createRef<HTMLButtonElement>();
  /**
   * Wraps the text, whether it comes from `label` or from the content, so the tooltip can be read
   * from what was really rendered.
   */
  readonly #defaultSlot = createRef<HTMLSpanElement>();
  /**
   * Its signal is given to the touch listeners, so one `abort` removes them together.
   */
  readonly #listeners = new AbortController();
  #textObserver?: MutationObserver;

  override render(props: Props) {
    const { label, title, disabled, display, contextMenu } = props;
    const { derivedTitle, contextMenuTriggerEvent } = this.state;
    const [startIcon, endIcon] = this.#getIcons();
    const displayClass = _getDisplayOptionClass(display, Boolean(startIcon), Boolean(endIcon));
    // Without any icon the text stays visible even for "icons", as the button would otherwise be
    // empty.
    const isTextHidden = display === 'icons' && Boolean(startIcon || endIcon);
    return (
      <Root
        ref={this.#root}
        class={this.#getRootClass(displayClass)}
        onMouseEnter={({ timeStamp }) =>
          !DomUtils.recentTouchEnd(timeStamp) && this.setState({ hover: true })
        }
        onMouseLeave={() => this.setState({ hover: false, active: false })}
        onMouseDown={() => this.setState({ active: true })}
        onMouseUp={this.#release}
      >
        <button
          ref={this.#button}
          type="button"
          disabled={disabled}
          title={title || (isTextHidden && label) || derivedTitle}
          aria-label={props['aria-label']}
          aria-labelledby={props['aria-labelledby']}
          aria-describedby={props['aria-describedby']}
        >
          <span class="zq-button-label">
            {startIcon}
            <span
              ref={this.#defaultSlot}
              class={`zq-button-text${isTextHidden ? ' zq-helper-hidden-accessible' : ''}`}
            >
              {label || props.children}
            </span>
            {endIcon}
          </span>
        </button>
        {contextMenu && contextMenuTriggerEvent && (
          <VMenu
            triggerEvent={contextMenuTriggerEvent}
            launcherElement={this.#button.current!}
            onClose={() => this.setState({ contextMenuTriggerEvent: undefined })}
          >
            {contextMenu}
          </VMenu>
        )}
      </Root>
    );
  }

  /**
   * The touch listeners are added by hand so that they can be passive, which promises the browser
   * not to hold up scrolling, and can be tied to the abort signal. The hook needs the rendered
   * root and text element, so none of this can happen earlier.
   */
  override componentDidMount(): void {
    const root = this.#root.current!;
    const { signal } = this.#listeners;
    root.addEventListener('touchstart', () => this.setState({ active: true }), { passive: true, signal });
    root.addEventListener('touchend', this.#release, { signal });
    root.addEventListener('touchcancel', this.#release, { passive: true, signal });
    DomUtils.makeFocusable({ element: $(root), applyHighlight: true });
    if (needsContextMenu(this.props)) this.#detectContextMenu();
    this._updateDerivedTitle();
  }

  /**
   * Detection is switched only when the need for it changes, for example when the button becomes
   * disabled. Otherwise each update would start it again on the same root.
   */
  override componentDidUpdate(before: Props): void {
    const isNeeded = needsContextMenu(this.props);
    if (isNeeded !== needsContextMenu(before)) {
      if (isNeeded) this.#detectContextMenu();
      else GestureUtils.stopDetectContextMenuGesture(this.#root.current!);
    }
    this._updateDerivedTitle();
  }

  /**
   * Undoes what mounting and later updates set up outside the virtual DOM. The text observer
   * exists only if a tooltip was ever derived, hence the optional call.
   */
  override componentWillUnmount(): void {
    this.#listeners.abort();
    this.#textObserver?.disconnect();
    const root = this.#root.current!;
    DomUtils.makeFocusable({ element: $(root), remove: true });
    GestureUtils.stopDetectContextMenuGesture(root);
  }

  #getRootClass(displayClass: string): string {
    const { chroming, disabled } = this.props;
    const { hover, active } = this.state;
    const classes = ['zq-button', getChromingClass(chroming), displayClass];
    // Returns before the pointer states are looked at, so a button disabled while hovered or
    // pressed shows neither.
    if (disabled) return [...classes, 'zq-disabled'].join(' ');
    classes.push('zq-enabled');
    if (hover) classes.push('zq-hover');
    if (active) classes.push('zq-active');
    // "zq-default" stands for the absence of both states: with `hover` true and `active` false the
    // classes end in "zq-enabled zq-hover".
    if (!hover && !active) classes.push('zq-default');
    return classes.join(' ');
  }

  #getIcons(): ComponentChildren[] {
    const { display, startIcon, endIcon } = this.props;
    if (display === 'label') return [null, null];
    return [
      this._processIcon(startIcon, 'zq-button-icon zq-start'),
      this._processIcon(endIcon, 'zq-button-icon zq-end'),
    ];
  }

  /**
   * `toChildArray` drops null, undefined and booleans, so an icon given as `false` counts as none.
   * The result is then null rather than an empty array, which would be truthy and make `render`
   * believe there is an icon. Several nodes get a wrapper each.
   */
  _processIcon(icon: Slot | undefined, slotClass: string): VNode[] | null {
    const nodes = toChildArray(icon as ComponentChildren);
    return nodes.length === 0 ? null : nodes.map((node) => <span class={slotClass}>{node}</span>);
  }

  /** A button that shows only icons says in its tooltip what it does, also when its text changes. */
  _updateDerivedTitle(): void {
    const { display, label, title, startIcon, endIcon } = this.props;
    const needsTitle = display === 'icons' && !label && !title && Boolean(startIcon || endIcon);
    const slot = this.#defaultSlot.current!;
    // The observer is made once, at the first need, and kept until unmounting. It catches text
    // that changes inside the content without this component being rendered. Should the need end,
    // its callback merely works out `undefined`.
    if (needsTitle && !this.#textObserver) {
      this.#textObserver = new MutationObserver(() => this._updateDerivedTitle());
      this.#textObserver.observe(slot, { subtree: true, childList: true, characterData: true });
    }
    // Empty or blank text becomes `undefined`, so no empty tooltip is set.
    const derivedTitle = (needsTitle && slot.textContent?.trim()) || undefined;
    // This method runs after each update, and setting the state causes an update, so without the
    // comparison the two would call each other endlessly.
    if (derivedTitle !== this.state.derivedTitle) this.setState({ derivedTitle });
  }

  /**
   * Storing the event is all that opening takes: the next render sees it and mounts the menu,
   * which gets the event for its position. Cancelling it keeps the browser's own menu away.
   */
  #detectContextMenu(): void {
    GestureUtils.startDetectContextMenuGesture(this.#root.current!, (event) => {
      event.preventDefault();
      this.setState({ contextMenuTriggerEvent: event });
    });
  }

  readonly #release = () => this.setState({ active: false });
}

/**
 * Used for the old and the new properties alike, so that `componentDidUpdate` can compare them. A
 * disabled button offers no menu.
 */
function needsContextMenu({ contextMenu, disabled }: Props): boolean {
  return Boolean(contextMenu) && !disabled;
}
