import ko, { type Observable, type ObservableArray } from 'knockout';

/** With `ignoreSilent` silent events are heard too, as those about what was fetched are. */
type Listen<C> = (
  eventType: string,
  callback: C,
  context: null,
  listen: false,
  ignoreSilent: boolean,
) => unknown;

interface Model {
  attributes: Record<string, unknown>;
  get(attribute: string): unknown;
  set(attribute: string, value: unknown): unknown;
  /** The attributes that the latest change has changed. */
  changedAttributes(): Record<string, unknown>;
  OnInternal: Listen<(model: Model) => void>;
}

interface EventOptions {
  /** The place that a removed model had. */
  index?: number;
  /** The model takes a place that the collection has kept for it. */
  fillIn?: boolean;
  /** The model belongs to a reset, which is told as a whole. */
  isReset?: boolean;
}

interface Collection {
  length: number;
  /** Set when the collection keeps its models sorted. */
  comparator?: unknown;
  /** Whether it keeps places for models that it hasn't fetched yet. */
  IsVirtual(): boolean;
  add(model: Model, options?: { at: number }): unknown;
  OnInternal: Listen<(model: Model, collection: Collection, options?: EventOptions) => void>;
  _removeInternal(model: Model, position: number): unknown;
  _localIndexOf(model: Model): number | undefined;
  /** @param local true for the models at hand only, which are given at once */
  _atInternal(position: number, options: null, local: boolean, deferred: boolean): Model | null;
}

/** An observable for each attribute of a model. */
export type MappedModel = Record<string, Observable>;

/** Completes the record of each mapped model, for example with computed values. */
export type MapCallback = (record: MappedModel, model: Model) => void;

const models = new WeakMap<MappedModel, Model>();

function getModel(record: MappedModel): Model {
  const model = models.get(record);
  if (model) return model;
  throw new Error('Only records that `map` gave can stand in a mapped collection');
}

/** Tells whether changes come from one of the two sides, so that they aren't sent back there. */
class Direction {
  isActive = false;

  run(update: () => void): void {
    this.isActive = true;
    try {
      update();
    } finally {
      this.isActive = false;
    }
  }
}

function mapModel(model: Model, callback?: MapCallback): MappedModel {
  // Without a prototype, since the names of attributes come from the server.
  const record: MappedModel = Object.create(null);
  const fromModel = new Direction();
  models.set(record, model);
  for (const attribute of Object.keys(model.attributes)) {
    record[attribute] = ko.observable(model.get(attribute));
    record[attribute].subscribe((value) => {
      if (!fromModel.isActive) model.set(attribute, value);
    });
  }
  const update = () => {
    for (const attribute of Object.keys(model.changedAttributes())) {
      record[attribute] ??= ko.observable();
      record[attribute](model.get(attribute));
    }
  };
  model.OnInternal('change', () => fromModel.run(update), null, false, true);
  callback?.(record, model);
  return record;
}

function mapCollection(collection: Collection, callback?: MapCallback): ObservableArray<MappedModel> {
  const fromCollection = new Direction();
  const toCollection = new Direction();
  const records = ko.observableArray<MappedModel>();

  const getHeldModel = (position: number) => collection._atInternal(position, null, true, false);

  /** Where the model of a record stands in the collection; -1 when it isn't there, or still has to come. */
  function getPosition(record: MappedModel): number {
    const model = models.get(record);
    return model ? (collection._localIndexOf(model) ?? -1) : -1;
  }

  /** Shows the models at hand in their order, all at once: without records, a select would lose its choice. */
  function mapHeldModels(): void {
    const known = new Map(records().map((record) => [models.get(record), record]));
    const held: MappedModel[] = [];
    for (let position = 0; position < collection.length; position++) {
      const model = getHeldModel(position);
      if (model) held.push(known.get(model) ?? mapModel(model, callback));
    }
    // Browsers take no more than some 50,000 values in one call.
    records.splice(0, records().length, ...held.splice(0, 50_000));
    for (const record of held) records.push(record);
  }

  /** The collection is sorted already, whatever its comparator means. */
  function sort(): void {
    const positions = new Map(records().map((record) => [record, getPosition(record)]));
    records.sort((record, other) => positions.get(record)! - positions.get(other)!);
  }

  function follow(eventType: string, update: (model: Model, options?: EventOptions) => void): void {
    const handle = (model: Model, _collection: Collection, options?: EventOptions) => {
      if (!toCollection.isActive) fromCollection.run(() => update(model, options));
    };
    collection.OnInternal(eventType, handle, null, false, true);
  }

  follow('add', (model, options) => {
    const position = collection._localIndexOf(model) ?? -1;
    if (position < 0 || options?.isReset) return;
    const isFetched = options?.fillIn && collection.IsVirtual();
    let index = Math.min(position, records().length);
    // What the page has added shows at once, though the server has more before it.
    while (getPosition(records()[index - 1]) > position) index--;
    // A model that isn't at hand yet is an empty record until it comes.
    while (isFetched && records().length < position) records.splice(index++, 0, Object.create(null));
    const hasPlace = isFetched && getPosition(records()[index]) < 0;
    records.splice(index, hasPlace ? 1 : 0, mapModel(model, callback));
  });
  follow('remove', (model, options) => {
    const isModel = (record: MappedModel) => models.get(record) === model;
    const position = options?.index as number;
    const index = isModel(records()[position]) ? position : records().findIndex(isModel);
    if (index >= 0) records.splice(index, 1);
  });
  follow('reset', mapHeldModels);
  follow('sort', sort);
  follow('refresh', () => {
    const isHeld = (record: MappedModel, position: number) =>
      (models.get(record) ?? null) === getHeldModel(position);
    if (!records().every(isHeld)) mapHeldModels();
  });

  /** Records that the page has taken out. It may put them back in another place. */
  const takenOut = new WeakSet<MappedModel>();
  let isSortDue = false;

  function applyChanges(changes: ko.utils.ArrayChanges<MappedModel>): void {
    const getChanged = (status: string) => changes.filter((change) => change.status === status);
    // Removals come first: the places of added records are those in the new list, and a model that has only moved
    // must leave the collection before it can come back.
    for (const { value } of getChanged('deleted')) {
      const model = getModel(value);
      collection._removeInternal(model, collection._localIndexOf(model) ?? -1);
      takenOut.add(value);
    }
    // The order of a sorted collection decides for new records, unless that is read range by range.
    const isSorted = collection.comparator && !collection.IsVirtual();
    for (const { value, index } of getChanged('added')) {
      // The collection may keep places before it that the list lacks.
      const at = Math.max(getPosition(records()[index - 1]) + 1, index);
      const hasPlace = at < collection.length && (!isSorted || takenOut.has(value));
      collection.add(getModel(value), hasPlace ? { at } : undefined);
    }
    isSortDue = Boolean(isSorted);
  }

  mapHeldModels();
  records.subscribe(
    (changes) => {
      if (!fromCollection.isActive) toCollection.run(() => applyChanges(changes));
    },
    null,
    'arrayChange',
  );
  // Whoever shows the records hears of the change itself first, or would take the two for each other.
  records.subscribe(() => {
    if (!isSortDue) return;
    isSortDue = false;
    fromCollection.run(sort);
  });
  return records;
}

function isCollection(source: Model | Collection): source is Collection {
  return '_atInternal' in source;
}

/** Keeps observables and the models of the older data layer in step, in both directions. */
export class ObservableModelUtils {
  /** A record of observables for a model, or an observable list of such records for a collection. */
  static map(source: Model, callback?: MapCallback): MappedModel;
  static map(source: Collection, callback?: MapCallback): ObservableArray<MappedModel>;
  static map(source: Model | Collection, callback?: MapCallback): MappedModel | ObservableArray<MappedModel> {
    return isCollection(source) ? mapCollection(source, callback) : mapModel(source, callback);
  }
}
