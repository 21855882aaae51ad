import { type EventHandler, registerLegacyNamespaceProp, ZqObject } from 'zqs/zqcore-base';
import { type EventMap, type EventNames, EventType, parseEventNames, readCallbacks } from './event-names';

export { type EventMap, EventType } from './event-names';

interface HandlerRecord {
  callback: EventHandler;
  /** What the callback is called on. */
  context?: unknown;
  /** The attribute whose changes alone are heard; null for a plain event. */
  attribute: string | null;
  /** Whether it was made on behalf of another object. */
  listen?: boolean;
  /** Whether silent events are heard too. */
  ignoreSilent?: boolean;
  once?: boolean;
  fired?: boolean;
  /** The object that listens. */
  otherObj?: Events;
}

interface ListenerRecord {
  event: string;
  attribute: string | null;
  object: Events;
  callback: EventHandler;
}

/** The events of models and collections. */
export class Events extends ZqObject {
  static readonly EventType = EventType;
  /** By the names of the events. */
  declare eventHandlers: Map<string, HandlerRecord[]>;
  declare _listeningTo: ListenerRecord[];

  /** Gives an object the operations of a source, and handlers of its own. */
  static Mixin<T extends object, S extends object = Events>(
    target: T,
    source: S = Events.prototype as unknown as S,
  ): T & S {
    for (const name of Object.getOwnPropertyNames(source)) {
      const member = source[name as keyof S];
      const isOperation = typeof member === 'function' && name !== 'constructor' && name !== 'Init';
      if (isOperation) Object.assign(target, { [name]: member });
    }
    return Object.assign(target as T & S, { eventHandlers: new Map(), _listeningTo: [] });
  }

  override Init(...parameters: unknown[]): void {
    super.Init(...parameters);
    this.eventHandlers = new Map();
    this._listeningTo = [];
  }

  /** Calls back with what the event is about, its value and the options of the operation that caused it. */
  on(eventType: string | EventMap, callback?: unknown, context?: unknown): this {
    return this.OnInternal(eventType, callback, context);
  }

  /** Ends the registrations that agree with what is given; all of them when nothing is. */
  off(...pattern: [eventType?: EventNames | EventMap, callback?: unknown, context?: unknown]): this {
    return this._offInternal(...pattern);
  }

  /** Calls back for the next event only. */
  once(eventType: string | EventMap, callback?: unknown, context?: unknown): this {
    return this._onceInternal(eventType, callback, context);
  }

  trigger(eventType: string, subject?: unknown, value?: unknown, options?: unknown): this {
    this.TriggerInternal(false, eventType, subject, value, options);
    return this;
  }

  /** Listens to another object until `stopListening`. The callback is called on this one. */
  listenTo(other: Events, eventType: string | EventMap, callback?: EventHandler): this {
    this._noteListening(other, eventType, callback);
    other.OnInternal(eventType, typeof eventType === 'string' ? callback : null, null, true, false, this);
    return this;
  }

  listenToOnce(other: Events, eventType: string | EventMap, callback?: EventHandler): this {
    this._noteListening(other, eventType, callback);
    other._onceInternal(eventType, typeof eventType === 'string' ? callback : null, null, true, this);
    return this;
  }

  /** Ends what `listenTo` and `listenToOnce` began, as far as it agrees with what is given. */
  stopListening(other?: Events | null, eventType?: EventNames, callback?: EventHandler): this {
    const names = parseEventNames(eventType);
    const isMeant = (record: ListenerRecord) =>
      (!other || record.object === other) &&
      (!callback || record.callback === callback) &&
      (names.length === 0 ||
        names.some(
          ({ name, attribute }) =>
            record.event === name && (attribute === null || record.attribute === attribute),
        ));
    for (const { object, event, attribute, callback: heard } of this._listeningTo.filter(isMeant)) {
      const name = attribute === null ? event : `${event}:${attribute}`;
      object._removeEvent(name, heard, null, true, this);
    }
    this._listeningTo = this._listeningTo.filter((record) => !isMeant(record));
    return this;
  }

  /**
   * @param listen whether another object listens, `otherObj`
   * @param ignoreSilent whether silent events are heard too
   */
  OnInternal(
    eventType: string | EventMap,
    callback?: unknown,
    context?: unknown,
    listen = false,
    ignoreSilent = false,
    otherObj?: Events,
  ): this {
    this._register(eventType, callback, context, { listen, ignoreSilent, otherObj });
    return this;
  }

  _onceInternal(
    eventType: string | EventMap,
    callback?: unknown,
    context?: unknown,
    listen = false,
    listener?: Events,
  ): this {
    this._register(eventType, callback, context, { once: true, fired: false, listen, otherObj: listener });
    return this;
  }

  _offInternal(
    ...pattern: [eventType?: EventNames | EventMap, callback?: unknown, context?: unknown, listen?: boolean]
  ): this {
    if (pattern.length === 0) {
      this.eventHandlers = new Map();
      return this;
    }
    const [eventType, callback, givenContext, listen] = pattern;
    const { callbacks, context } = readCallbacks(eventType, callback, givenContext);
    for (const [names, handler] of callbacks) this._removeEvent(names, handler, context, listen);
    return this;
  }

  /** Whatever is not given agrees with every registration. Without an attribute, those for attributes end too. */
  _removeEvent(
    eventType: EventNames,
    callback?: EventHandler | null,
    context?: unknown,
    listen?: boolean,
    otherObj?: Events,
  ): void {
    const events = eventType
      ? parseEventNames(eventType)
      : [...this.eventHandlers.keys()].map((name) => ({ name, attribute: null }));
    for (const { name, attribute } of events) {
      const handlers = this._getHandlers(this.eventHandlers, name, true);
      if (!handlers) continue;
      this._removeHandler(handlers, {
        callback: callback ?? undefined,
        context,
        attribute,
        listen,
        otherObj,
      });
      if (handlers.length === 0) this.eventHandlers.delete(name);
    }
  }

  _removeHandler(handlers: HandlerRecord[], pattern: Partial<HandlerRecord>): void {
    const parts = Object.entries(pattern).filter(([, value]) => value);
    for (let i = handlers.length - 1; i >= 0; i--) {
      const agrees = parts.every(([name, value]) => handlers[i][name as keyof HandlerRecord] === value);
      if (agrees) handlers.splice(i, 1);
    }
  }

  /** @param whole gives the list itself, not a copy */
  _getHandlers(
    handlers: Map<string, HandlerRecord[]>,
    name: string,
    whole?: boolean,
  ): HandlerRecord[] | null {
    const list = handlers.get(name);
    if (!list) return null;
    return whole ? list : [...list];
  }

  /** A silent event reaches only those who asked for silent ones. */
  TriggerInternal(
    silent: boolean | undefined,
    eventType: string,
    subject?: unknown,
    value?: unknown,
    options?: unknown,
  ): void {
    // An attribute's name may itself hold a colon.
    const colon = eventType.indexOf(':');
    const name = colon < 0 ? eventType : eventType.slice(0, colon);
    const attribute = colon < 0 ? null : eventType.slice(colon + 1);
    for (const record of this._getHandlers(this.eventHandlers, name) ?? []) {
      if (record.attribute !== attribute || (silent && !record.ignoreSilent) || record.fired) continue;
      if (record.once) this._endOnce(name, record);
      record.callback.call(record.context ?? record.otherObj ?? this, subject, value, options);
    }
  }

  _register(
    eventType: string | EventMap,
    callback: unknown,
    givenContext: unknown,
    kind: Omit<HandlerRecord, 'callback' | 'attribute'>,
  ): void {
    const { callbacks, context } = readCallbacks(eventType, callback, givenContext);
    for (const [names, handler] of callbacks) {
      for (const { name, attribute } of parseEventNames(names)) {
        const record: HandlerRecord = { ...kind, callback: handler, context, attribute };
        const handlers = this.eventHandlers.get(name);
        if (!handlers) this.eventHandlers.set(name, [record]);
        else if (record.once || !handlers.some((known) => isSame(known, record))) handlers.push(record);
      }
    }
  }

  _endOnce(name: string, record: HandlerRecord): void {
    record.fired = true;
    const handlers = this.eventHandlers.get(name)?.filter((known) => known !== record) ?? [];
    if (handlers.length > 0) this.eventHandlers.set(name, handlers);
    else this.eventHandlers.delete(name);
    const listening = record.otherObj?._listeningTo;
    const noted = listening?.findIndex(
      ({ object, event, attribute, callback }) =>
        object === this && event === name && attribute === record.attribute && callback === record.callback,
    );
    if (noted !== undefined && noted >= 0) listening?.splice(noted, 1);
  }

  _noteListening(other: Events, eventType: string | EventMap, callback?: EventHandler): void {
    for (const [names, handler] of readCallbacks(eventType, callback, null).callbacks) {
      for (const { name, attribute } of parseEventNames(names)) {
        this._listeningTo.push({ event: name, attribute, object: other, callback: handler });
      }
    }
  }
}
ZqObject.createSubclass(Events, ZqObject, 'zq.Events');

function isSame(record: HandlerRecord, other: HandlerRecord): boolean {
  const names = ['callback', 'context', 'attribute', 'listen', 'ignoreSilent', 'once', 'otherObj'] as const;
  return names.every((name) => record[name] === other[name]);
}

registerLegacyNamespaceProp('Events', Events);
