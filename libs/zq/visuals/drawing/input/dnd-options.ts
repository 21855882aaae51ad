/** What an application says of things that can be dragged out of a visualization. */
export interface DragSourceOptions {
  /** The kinds of data under which a drag carries what is known of these things, as JSON. */
  dataTypes?: string | string[] | null;
  /** Preventing the event's default keeps the things in their place. They are told by their kind, such as "items". */
  dragStart?: (event: DragEvent, dragged: Record<string, unknown>) => unknown;
  drag?: (event: DragEvent) => unknown;
  dragEnd?: (event: DragEvent) => unknown;
}

/** What an application says of a place where things can be dropped. Its callbacks also get what lies there. */
export type DropTargetOptions<Place = object> = Pick<DragSourceOptions, 'dataTypes'> & {
  [moment in 'dragEnter' | 'dragOver' | 'dragLeave' | 'drop']?: (event: DragEvent, place: Place) => void;
};

/** What an application says of what can be dragged out of a component, or dropped on a part of it. */
export interface DndOptions {
  /** Kinds of data, by which both sides of a drag find each other. */
  dataTypes?: string | readonly string[] | null;
  [callback: string]: unknown;
}

function getMember(record: unknown, name: string): unknown {
  return record && Object.hasOwn(record, name) ? (record as Record<string, unknown>)[name] : undefined;
}

/** @param type the kind of thing that is dragged or the part that it is dropped on, as the component names them */
export function findDndOptions(
  options: unknown,
  side: 'drag' | 'drop',
  type: string,
): DndOptions | undefined {
  return getMember(getMember(getMember(options, 'dnd'), side), type) as DndOptions | undefined;
}

/** Whether an application says anything of a source or a target. Without that, nothing is dragged there. */
export function hasMembers(record?: object | null): boolean {
  return Object.keys(record ?? {}).length > 0;
}

export function getDataTypes(options?: DndOptions): readonly string[] {
  return [options?.dataTypes ?? []].flat();
}
