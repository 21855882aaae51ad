import { Component, type ComponentChildren, createRef } from 'preact';
import { Context } from 'zqs/zqcontext';
import { getContextMenuPosition } from 'zqs/zqgestureutils';
import './zqmenu';

interface VMenuProps {
  /** What the user did to ask for the menu. */
  triggerEvent: Event;
  launcherElement: HTMLElement;
  /** Called once the menu has closed. */
  onClose(): void;
  /** The items. */
  children: ComponentChildren;
}

/** A context menu that is open for as long as it is rendered. */
export class VMenu extends Component<VMenuProps> {
  readonly #menu = createRef<HTMLElementTagNameMap['zq-menu']>();

  override render({ children, onClose }: VMenuProps) {
    return (
      <zq-menu
        ref={this.#menu}
        data-zq-binding-provider="none"
        // Submenus also tell of their end.
        onzqClose={({ target }: Event) => target === this.#menu.current && onClose()}
      >
        {children}
      </zq-menu>
    );
  }

  override async componentDidMount(): Promise<void> {
    const menu = this.#menu.current!;
    await Context.getContext(menu).getBusyContext().whenReady();
    if (!menu.isConnected) return;
    const { triggerEvent, launcherElement } = this.props;
    const gesture = triggerEvent instanceof KeyboardEvent ? 'keyboard' : 'mouse';
    const position = getContextMenuPosition(triggerEvent, gesture, launcherElement);
    menu.open(triggerEvent, { launcher: launcherElement, initialFocus: 'menu', position });
  }

  override componentWillUnmount(): void {
    this.#menu.current?.close();
  }
}
