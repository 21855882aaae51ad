import { Context } from 'zqs/zqcontext';
import $ from 'zqs/zqjquery';
import { Message } from 'zqs/zqmessaging';
import type { WidgetFunction } from 'zqs/zqservices';

/** What a component last reported of itself. */
interface ReportedOptions {
  disabled?: boolean | null;
  readOnly?: boolean | null;
  messagesShown?: readonly Message[] | null;
  messagesHidden?: readonly Message[] | null;
}

interface TrackedComponent {
  component: WidgetFunction;
  element: Element;
  options: ReportedOptions;
}

/** A user can't mend what can't be edited, so a disabled or read-only component never counts as invalid. */
function isEditable({ options }: TrackedComponent): boolean {
  return !options.disabled && !options.readOnly;
}

/**
 * Tells an application whether any of the components bound to it is invalid, and leads the user to the first
 * that is. The application holds it in an observable, which is notified of each change.
 */
export class InvalidComponentTracker {
  /** Some component shows messages that make it invalid. */
  invalidShown = false;
  /** Some component holds back messages that make it invalid. */
  invalidHidden = false;

  // Three parallel lists, in the order in which the components were first tracked.
  readonly _tracked: TrackedComponent[] = [];
  readonly _invalid: boolean[] = [];
  readonly _invalidHidden: boolean[] = [];
  /** Moves on with every change, so that whoever waited can tell what it knows is stale. */
  _updateCounter = 0;

  /** @returns whether an invalid component is known now; one that turns invalid in the meantime gets focus too */
  focusOnFirstInvalid(): boolean {
    const counter = this._updateCounter;
    const found = this.invalidShown ? this._getFirstInvalidComponent() : null;
    const resolve = Context.getPageContext()
      .getBusyContext()
      .addBusyState({ description: 'Setting Focus to first invalid component.' });
    // The binding layer may still have changes to apply to the components.
    setTimeout(() => {
      try {
        const upToDate = found && counter === this._updateCounter;
        focus(upToDate ? found : this._getFirstInvalidComponent());
      } finally {
        resolve();
      }
    }, 1);
    return found !== null;
  }

  /** Lets the components show the messages that they hold back. */
  showMessages(): void {
    for (const tracked of this._tracked.filter(isEditable)) tracked.component('showMessages');
  }

  _getFirstInvalidComponent(): WidgetFunction | null {
    const [first] = this._tracked
      .filter((_, index) => this._invalid[index])
      .sort((a, b) =>
        a.element.compareDocumentPosition(b.element) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1,
      );
    return first?.component ?? null;
  }

  /** @returns whether the tracker changed */
  _remove(component: WidgetFunction): boolean {
    const index = this.#indexOf(component);
    if (index < 0) return false;
    for (const list of [this._tracked, this._invalid, this._invalidHidden]) list.splice(index, 1);
    this._updateInvalidProperties();
    this._updateCounter++;
    return true;
  }

  /** Takes note of an option that a component reported. @returns whether the tracker changed */
  _update(component: WidgetFunction, element: Element, option: string, value: unknown): boolean {
    let index = this.#indexOf(component);
    if (index < 0) index = this._tracked.push({ component, element, options: {} }) - 1;
    const tracked = this._tracked[index];
    tracked.options = { ...tracked.options, [option]: value };

    const { messagesShown, messagesHidden } = tracked.options;
    const invalid = isEditable(tracked) && !Message.isValid(messagesShown ?? []);
    const invalidHidden = isEditable(tracked) && !Message.isValid(messagesHidden ?? []);
    const changed =
      invalid !== Boolean(this._invalid[index]) || invalidHidden !== Boolean(this._invalidHidden[index]);
    this._invalid[index] = invalid;
    this._invalidHidden[index] = invalidHidden;
    if (changed) {
      this._updateInvalidProperties();
      this._updateCounter++;
    }
    return changed;
  }

  _updateInvalidProperties(): void {
    this.invalidShown = this._invalid.includes(true);
    this.invalidHidden = this._invalidHidden.includes(true);
  }

  #indexOf(component: WidgetFunction): number {
    return this._tracked.findIndex((tracked) => tracked.component === component);
  }
}

function focus(component: WidgetFunction | null): void {
  const widget = component?.('instance') as { GetFocusElement(): JQuery | HTMLElement } | undefined;
  if (widget) $(widget.GetFocusElement() as HTMLElement)[0]?.focus();
}
