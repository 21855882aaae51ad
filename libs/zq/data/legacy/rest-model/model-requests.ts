import { EventType } from './events';
import { exchange } from './exchange';
import type { Attributes, Model } from './model';
import type { OperationOptions, RequestHandle, Synced, SyncMethod } from './request-options';

/**
 * Makes a request whose answer may tell of attributes. Those that have changed since the request was made, and those
 * that a patch has left out, keep their values: they are newer than the answer.
 */
function send(model: Model, method: SyncMethod, options: OperationOptions): RequestHandle | undefined {
  const before = { ...model.attributes };
  const sent = [...model._unsaved].filter(
    ([name]) => method !== 'patch' || Object.hasOwn(options.attrs ?? {}, name),
  );
  return exchange(method, options, {
    subject: model as unknown as Synced,
    parse: (response) => (response == null ? null : model.parse(response)),
    take(answer, response) {
      const { _unsaved: unsaved } = model;
      for (const [name, value] of sent) if (unsaved.get(name) === value) unsaved.delete(name);
      const names = Object.keys(answer ?? {}).filter(
        (name) => !unsaved.has(name) && model.get(name) === before[name],
      );
      const newer = Object.fromEntries(names.map((name) => [name, (answer as Attributes)[name]]));
      model._setProp(newer, { silent: options.silent }, true);
      // The server may give the very id that the page has taken away.
      if (model.isNew() && Object.hasOwn(newer, model.idAttribute)) {
        model._readId = undefined;
        model.SetupId();
      }
      model._isFetched = true;
      return { result: response };
    },
  });
}

export function fetchModel(model: Model, options: OperationOptions = {}): RequestHandle | undefined {
  return send(model, 'read', options);
}

export function saveModel(
  model: Model,
  attributes: Attributes | null,
  options: OperationOptions,
): RequestHandle | undefined | false {
  if (!model._checkValid(model._attrUnion(attributes), options, true)) return false;
  if (attributes) model._setProp(attributes, { ...options, validate: false });
  if (model.isNew()) return send(model, 'create', { ...options, saveAttrs: model.toJSON() });
  if (!options.patch) return send(model, 'update', { ...options, saveAttrs: model.toJSON() });
  const attrs = attributes ?? options.attrs ?? Object.fromEntries(model._unsaved);
  return send(model, 'patch', { ...options, attrs });
}

/** A model that the server doesn't know goes without a request. */
export function destroyModel(model: Model, options: OperationOptions = {}): RequestHandle | undefined {
  const leave = () =>
    model.TriggerInternal(options.silent, EventType.DESTROY, model, model.collection, options);
  if (model.isNew()) {
    leave();
    options.success?.call(options.context ?? model, model, null, options);
    return undefined;
  }
  return exchange('delete', options, {
    subject: model as unknown as Synced,
    parse: (response) => response,
    take(response) {
      leave();
      return { result: response };
    },
  });
}
