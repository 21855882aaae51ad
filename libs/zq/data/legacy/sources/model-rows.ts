import type { Model } from 'zqs/zqmodel';

/** The id, or else what tells apart models that the server hasn't given one yet. */
export function getModelKey(model: Model): unknown {
  return model.isNew() ? model.cid : model.id;
}

/** A record with a property for each attribute of a model. Writing one sets the attribute without an event. */
export function makeRowView(model: Model): Record<string, unknown> {
  const view = {};
  for (const name of Object.keys(model.attributes)) {
    Object.defineProperty(view, name, {
      enumerable: true,
      get: () => model.get(name),
      set: (value) => model.set(name, value, { silent: true }),
    });
  }
  return view;
}
