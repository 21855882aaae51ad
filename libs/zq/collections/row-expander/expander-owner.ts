import { Announcer } from 'zqs/zqannouncer';
import { type BaseComponent, Components } from 'zqs/zqcomponentcore';
import { KeyUtils } from 'zqs/zqcore-base';
import $ from 'zqs/zqjquery';
import type { ExpanderContext, ExpanderRow } from './expander-row';

/** What people who use a screen reader hear of a row besides its content. */
export interface SpokenContext {
  /** Where the row stands in its tree. */
  context?: string;
  state?: string;
  /** The rows above it, for which the owner says what is in them. */
  ancestors?: { key: unknown; label: string }[];
}

interface CollectionWidget extends BaseComponent {
  /** Data grids say it together with the cell. */
  SetAccessibleContext?(context: SpokenContext): void;
}

/** What tables and data grids tell before the keyboard goes to another row or cell. */
interface CurrentChange {
  currentRow?: { rowKey: unknown } | null;
  currentCell?: { keys?: { row: unknown } } | null;
}

const CURRENT_EVENTS = 'zqBeforeCurrentCell zqBeforeCurrentRow zqbeforecurrentcell zqbeforecurrentrow';
const INIT_NODE = '.zq-component-initnode';

/** One for the page, since a table has an expander in each row. */
const announcer = new Announcer();

function findWidget({ component, componentElement }: ExpanderContext): CollectionWidget | null {
  if (typeof component === 'function') return component('instance');
  if (component) return component as CollectionWidget;
  const initNode = componentElement?.matches(INIT_NODE)
    ? componentElement
    : componentElement?.querySelector(INIT_NODE);
  const widget = initNode && Components.__GetWidgetConstructor(initNode)?.('instance');
  return (widget as CollectionWidget | undefined) ?? null;
}

function getRowKey({ currentRow, currentCell }: CurrentChange): unknown {
  return currentRow?.rowKey ?? currentCell?.keys?.row;
}

interface OwnerListeners {
  /** Gets the keys that are pressed in the owner before it does. */
  keyDown(event: KeyboardEvent): void;
  /** The keyboard goes to the row with this key. */
  current(rowKey: unknown): void;
}

/** The table or data grid around an expander, in which the keyboard moves from row to row. */
export class ExpanderOwner {
  readonly #root: HTMLElement;

  constructor(
    private readonly widget: CollectionWidget,
    private readonly listeners: OwnerListeners,
  ) {
    this.#root = widget._getRootElement();
    this.#root.addEventListener('keydown', listeners.keyDown, true);
    $(this.#root).on(CURRENT_EVENTS, this.#handleCurrent);
    if (!announcer.element.isConnected) document.body.append(announcer.element);
  }

  /** Rows of plain markup have none. */
  static find(context: ExpanderContext, listeners: OwnerListeners): ExpanderOwner | null {
    const widget = findWidget(context);
    return widget && new ExpanderOwner(widget, listeners);
  }

  release(): void {
    this.#root.removeEventListener('keydown', this.listeners.keyDown, true);
    $(this.#root).off(CURRENT_EVENTS, this.#handleCurrent);
  }

  isCurrent({ key }: ExpanderRow): boolean {
    return KeyUtils.equals(getRowKey(this.widget.options as CurrentChange), key);
  }

  /** @param isHeard whether people hear of it anyway. Data grids still say it with each cell of the row. */
  say(spoken: SpokenContext, isHeard = false): void {
    if (this.widget.SetAccessibleContext) this.widget.SetAccessibleContext(spoken);
    else if (!isHeard) announcer.announce([spoken.context, spoken.state].filter(Boolean).join(', '));
  }

  readonly #handleCurrent = ({ originalEvent }: JQuery.TriggeredEvent, change?: CurrentChange) => {
    // Elements raise events of the page, plain widgets those of the DOM utility library.
    const detail = change ?? (originalEvent as CustomEvent<CurrentChange> | undefined)?.detail;
    if (detail) this.listeners.current(getRowKey(detail));
  };
}
