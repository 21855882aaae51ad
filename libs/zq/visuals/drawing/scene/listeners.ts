import { DomEventFactory } from '../events/event-wrappers';
import { getUseCaptureFromOptions, type ListenerOptions } from '../page/dom-listeners';
import { DescribedNode } from './aria';
import { addKeyTarget, isKeyType, removeKeyTarget } from './key-routing';
import { type EventCallback, type FiredEvent, ListenerList } from './listener-list';

/** The listeners for one type of event in one phase. */
interface Subscription {
  readonly type: string;
  readonly options: ListenerOptions;
  readonly listeners: ListenerList;
}

/** Interrupted touches end too. */
function getDomTypes(type: string): string[] {
  return type === 'touchend' ? [type, 'touchcancel'] : [type];
}

function getKey(type: string, useCapture: boolean): string {
  return useCapture ? `${type} capture` : type;
}

/** A node that others can listen to. */
export abstract class ListeningNode extends DescribedNode {
  declare private subscriptions: Map<string, Subscription> | null;
  declare private domListeners: Record<'bubble' | 'capture', EventListener> | null;

  override Init(...args: Parameters<DescribedNode['Init']>): void {
    super.Init(...args);
    this.subscriptions = null;
    this.domListeners = null;
  }

  /**
   * @param options the capture flag alone, or a record as the page takes it
   * @param receiver what the callback is called on
   */
  addEvtListener(
    type: string,
    callback: EventCallback,
    options: ListenerOptions = false,
    receiver?: unknown,
  ): void {
    this.subscriptions ??= new Map();
    const useCapture = getUseCaptureFromOptions(options);
    const key = getKey(type, useCapture);
    let subscription = this.subscriptions.get(key);
    if (!subscription) {
      subscription = { type, options, listeners: new ListenerList() };
      this.subscriptions.set(key, subscription);
    }
    subscription.listeners.add(callback, receiver);
    if (isKeyType(type)) addKeyTarget(this, type, useCapture);
    else this.AddElemListener(type, this.getDomListener(useCapture), options);
  }

  removeEvtListener(
    type: string,
    callback: EventCallback,
    options: ListenerOptions = false,
    receiver?: unknown,
  ): void {
    const useCapture = getUseCaptureFromOptions(options);
    const subscription = this.subscriptions?.get(getKey(type, useCapture));
    if (!subscription) return;
    subscription.listeners.remove(callback, receiver);
    if (!subscription.listeners.isEmpty()) return;
    if (!isKeyType(type)) this.removeElemListener(this._getBodyElem(), subscription);
    else if (!this.getActiveSubscriptions().some((other) => isKeyType(other.type))) this._releaseKeys();
  }

  /** Calls the listeners for an event that the page or a component sends. */
  FireListener(event: FiredEvent, useCapture: boolean): void {
    this.subscriptions?.get(getKey(event.type, useCapture))?.listeners.fire(event);
  }

  AddElemListener(type: string, callback: EventListener, options: ListenerOptions): void {
    for (const domType of getDomTypes(type)) this._getBodyElem().addEventListener(domType, callback, options);
  }

  /** Called when another element has begun to stand for this node with all its children. */
  _followBodyElem(previous: Element): void {
    for (const subscription of this.getActiveSubscriptions()) {
      const { type, options } = subscription;
      if (isKeyType(type)) continue;
      this.removeElemListener(previous, subscription);
      this.AddElemListener(type, this.getDomListener(getUseCaptureFromOptions(options)), options);
    }
  }

  _releaseKeys(): void {
    if (this.subscriptions) removeKeyTarget(this);
  }

  private removeElemListener(element: Element, { type, options }: Subscription): void {
    const listener = this.getDomListener(getUseCaptureFromOptions(options));
    for (const domType of getDomTypes(type)) element.removeEventListener(domType, listener, options);
  }

  private getActiveSubscriptions(): Subscription[] {
    return [...(this.subscriptions?.values() ?? [])].filter(({ listeners }) => !listeners.isEmpty());
  }

  /** The same function each time, so that installing it once more changes nothing. */
  private getDomListener(useCapture: boolean): EventListener {
    const fire = (event: Event, capture: boolean) =>
      this.FireListener(DomEventFactory.newEvent(event, this.context), capture);
    this.domListeners ??= {
      bubble: (event) => fire(event, false),
      capture: (event) => fire(event, true),
    };
    return this.domListeners[useCapture ? 'capture' : 'bubble'];
  }
}
