/*
 * Turns the record of one analyzed component into the flat list of doclets that documents its
 * element. `generateDoclets` creates a writer for the component, and `write` puts the class first,
 * then its members, its gesture tables and the named types that it uses. Members take their long
 * names from the component's name, and fall back to the place of the component's comment when they
 * have none of their own. Named types gather in a shared map while properties, events and slots
 * are written, so that map is complete only after these.
 */
import type {
  ComponentRecord,
  DocComment,
  EventRecord,
  MethodRecord,
  PropertyRecord,
  PropertyRecords,
  SlotRecord,
  StyleClassRecord,
  TypeDefinition,
} from '../analysis/metadata-records';
import { splitTypes } from '../split-types';
import type { Deprecation, Doclet, DocletType, Signature, ValueDoclet } from './doclet';

type MemberRecord = PropertyRecord | EventRecord | MethodRecord | SlotRecord;

/** The tables for touches and keys in a component's description, which other pages show too. */
const GESTURE_SECTIONS = { touchDoc: 'touch-section', keyboardDoc: 'keyboard-section' };

/**
 * The comment's text wins. Since the test is for truth, a blank one gives way to the record's own
 * description.
 */
function getDescription({ description = '', docComment }: MemberRecord): string {
  return docComment?.description || description;
}

/**
 * Without a status the key is left out. A status that holds no deprecation still gives an empty
 * list.
 */
function getDeprecations({ status }: { status?: unknown[] }): { tydeprecated?: Deprecation[] } {
  const isDeprecation = (entry: unknown) => (entry as Deprecation).type === 'deprecated';
  return status ? { tydeprecated: status.filter(isDeprecation) as Deprecation[] } : {};
}

function getFlags(record: { docComment?: DocComment; status?: unknown[] }): Partial<Doclet> {
  return { ...(record.docComment?.ignore && { zqhidden: true }), ...getDeprecations(record) };
}

/**
 * `names` has the parts of `type`, split up, while the signature shows `reftype` in one piece.
 */
function describeType({ type, reftype }: PropertyRecord): { type: DocletType; tytype: Signature[] } {
  return { type: { names: splitTypes(type) }, tytype: [{ target: 'Type', value: reftype }] };
}

function getItemProperties({ extension }: PropertyRecord): PropertyRecords | undefined {
  return extension?.quelt?.itemProperties;
}

/** "color" in "series", which is a list: "series[].color". */
function getPath(name: string, owner: string, isList: boolean): string {
  // Top-level properties have no owner and keep their bare name. "title" in "legend", which is no
  // list, becomes "legend.title".
  return owner ? `${owner}${isList ? '[]' : ''}.${name}` : name;
}

/** What the documentation says of one component, which it has from the compiler instead of comments alone. */
class DocletWriter {
  readonly #component: ComponentRecord;
  readonly #owner: string;
  readonly #meta: Doclet['meta'];
  /**
   * By long name, in the order in which the types are first met, which is also their order in the
   * output.
   */
  readonly #typedefs = new Map<string, Doclet>();

  constructor(component: ComponentRecord) {
    this.#component = component;
    this.#owner = component.name;
    this.#meta = component.docComment?.meta;
  }

  write(): Doclet[] {
    const {
      properties = {},
      methods = {},
      events = {},
      slots = {},
      dynamicSlots = {},
      styleClasses,
    } = this.#component;
    const classDoclet = this.#writeClass();
    // The spreads run from top to bottom, and the earlier ones fill `#typedefs`. Its values must
    // therefore come last, or types would be missing. A dynamic slot replaces a plain slot of the
    // same name.
    return [
      classDoclet,
      ...this.#writeProperties(properties),
      ...Object.entries(methods).map(([name, method]) => this.#writeMethod(name, method)),
      ...Object.entries(events).map(([name, event]) => this.#writeEvent(name, event)),
      ...Object.entries({ ...slots, ...dynamicSlots }).map(([name, slot]) => this.#writeSlot(name, slot)),
      ...(styleClasses ?? []).map((styleClass) => this.#writeStyleClass(styleClass)),
      ...this.#writeGestures(classDoclet.classdesc),
      ...this.#typedefs.values(),
    ];
  }

  #writeClass(): Doclet {
    // Of the implemented interfaces the first alone counts as the DOM interface. The camel-case
    // name turns "my-list-view" into "myListView".
    const { name, description, implements: [domInterface] = [], pack, docComment, status } = this.#component;
    const since = this.#component.since as string | undefined;
    return {
      id: this.#owner,
      name,
      kind: 'class',
      longname: this.#owner,
      classdesc: docComment?.description || description || '',
      ...getFlags({ docComment, status }),
      meta: this.#meta,
      ...(since && { since }),
      ...(pack && { pack }),
      zqcomponent: true,
      hideconstructor: true,
      domInterface,
      tagWithoutBrackets: name,
      camelCaseName: name.replace(/-(.)/g, (_dash, letter: string) => letter.toUpperCase()),
    };
  }

  #writeMember(kind: Doclet['kind'], name: string, separator: string, record: MemberRecord): Doclet {
    // The separator tells the kinds of members apart: "my-button" with "#" and "disabled" gives
    // "my-button#disabled", with "#event:" and "press" it gives "my-button#event:press". The id is
    // the same text.
    const longname = `${this.#owner}${separator}${name}`;
    return {
      memberof: this.#owner,
      id: longname,
      name,
      kind,
      longname,
      description: getDescription(record),
      ...getFlags(record),
      meta: record.docComment?.meta ?? this.#meta,
      scope: 'instance',
    };
  }

  /** Each nested property stands on its own, after its parent, since pages can set it on its own. */
  #writeProperties(records: PropertyRecords, owner = '', isList = false): Doclet[] {
    // Flattens the tree depth first. A list "columns" whose items have "header" with a nested
    // "text" gives "columns", "columns[].header" and "columns[].header.text".
    return Object.entries(records).flatMap(([name, record]) => {
      const path = getPath(name, owner, isList);
      const typedef = record.docComment?.typedef;
      // Registers the named type as a side effect; the nested properties are still written below
      // as members of their own.
      if (typedef) this.#createTypedef(typedef);
      const items = getItemProperties(record);
      const doclet = { ...this.#writeMember('member', path, '#', record), ...this.#describeValue(record) };
      // Item properties go before the record's own `properties`, which aren't followed in that
      // case.
      if (items && !path.endsWith(']')) {
        return [doclet, ...this.#writeProperties(items, path, true)];
      }
      return [doclet, ...this.#writeProperties(record.properties ?? {}, path)];
    });
  }

  #describeValue(record: PropertyRecord): Partial<Doclet> {
    const { value, optional, writeback, readOnly, enumValues, since } = record;
    // The default is compared with undefined, so that false, 0 and null are kept as values. The
    // other keys appear only when they are set.
    return {
      ...describeType(record),
      ...(value !== undefined && { defaultvalue: value }),
      ...(optional && { optional }),
      ...(writeback && { zqwriteback: true }),
      ...(readOnly && { readonly: true }),
      ...(typeof since === 'string' && { since }),
      ...(enumValues && { zqvalues: enumValues.map((name) => this.#describeEnumValue(name)) }),
    };
  }

  #describeEnumValue(value: string | null): ValueDoclet {
    // A null among the values gets the type "null", which sets it apart from a string of the same
    // spelling.
    return value === null
      ? { name: 'null', type: { names: ['null'] } }
      : { name: value, type: { names: ['string'] } };
  }

  /** Nested records as a table shows them. */
  #processComplexProperties(records: PropertyRecords): ValueDoclet[] {
    // What begins so is for the toolkit alone.
    const entries = Object.entries(records).filter(
      ([name, { docComment }]) => !name.startsWith('_') && !docComment?.ignore,
    );
    return entries.map(([name, record]) => {
      const typedef = record.docComment?.typedef;
      if (typedef) this.#createTypedef(typedef);
      // Here the record's own `properties` go first, and those of list items only stand in when
      // there are none.
      const { properties = getItemProperties(record), optional, description } = record;
      // A field with a named type isn't expanded in place, since that type's doclet lists its
      // fields. This also ends the recursion for types that refer to themselves.
      return {
        name,
        ...describeType(record),
        ...getDeprecations(record),
        meta: record.docComment?.meta,
        ...(description && { description }),
        ...(optional && { optional }),
        ...(properties && !typedef && { properties: this.#processComplexProperties(properties) }),
      };
    });
  }

  #writeMethod(name: string, method: MethodRecord): Doclet {
    const { docComment, params = [] } = method;
    const returns = { type: { names: [method.return] } };
    // Builds the parameter part of the signature. An optional "index" of type "number" in a method
    // that returns "void" ends up as "(index?: number): void".
    const list = params.map(
      ({ name: parameter, optional, reftype }) => `${parameter}${optional ? '?' : ''}: ${reftype}`,
    );
    // In the parameters, `others` still carries `type` and `reftype`, which `describeType` needs.
    // The return value has a description only if the comment gives one.
    return {
      ...this.#writeMember('function', name, '#', method),
      params: params.map(({ name: parameter, description, optional, ...others }) => ({
        name: parameter,
        ...describeType(others),
        ...(description && { description }),
        ...(optional && { optional }),
      })),
      tytype: [{ target: 'Type', value: `(${list.join(', ')}): ${method.return}` }],
      returns: [docComment?.returns ? { ...returns, description: docComment.returns } : returns],
    };
  }

  #writeEvent(name: string, event: EventRecord): Doclet {
    const { detail } = event;
    // The fields of the event's detail become a nested table, not members with their own long
    // names as nested properties do.
    return {
      ...this.#writeMember('event', name, '#event:', event),
      ...(detail && { properties: this.#processComplexProperties(detail) }),
    };
  }

  #writeSlot(name: string, slot: SlotRecord): Doclet {
    const { data, optional } = slot;
    // Taken from the key itself, before "Default" stands in as the shown name. Exactly one of
    // `zqchild` and `zqslot` is true.
    const isDefault = name === '';
    return {
      ...this.#writeMember('member', name || 'Default', '#', slot),
      optional,
      zqchild: isDefault,
      zqslot: !isDefault,
      ...(data && { properties: this.#processComplexProperties(data) }),
    };
  }

  #writeStyleClass({ name, description }: StyleClassRecord): Doclet {
    // Only name and description are passed on, so a style class has no flags and takes the
    // component's place. `scope` must follow the spread to replace "instance".
    return {
      ...this.#writeMember('member', name, '.', { description }),
      scope: 'static',
      isstyleclass: true,
    };
  }

  /** Describes a named type once, whoever uses it. */
  #createTypedef(typedef: TypeDefinition): void {
    // The first type of a given name wins within a component; later calls return before they read
    // any fields.
    const { name, description = '', ignore, genericsDeclaration } = typedef;
    const longname = `${this.#owner}.${name}`;
    if (this.#typedefs.has(longname)) return;
    const doclet: Doclet = {
      memberof: this.#owner,
      id: longname,
      name,
      kind: 'typedef',
      longname,
      scope: 'static',
      description,
      ...(ignore && { zqhidden: true }),
      ...(genericsDeclaration && {
        tygenerictype: { target: 'Type', value: genericsDeclaration, for: 'genericTypeParameters' },
      }),
      type: { names: ['Object'] },
      meta: typedef.meta ?? this.#meta,
    };
    // Before its fields are read, which may name it again.
    this.#typedefs.set(longname, doclet);
    // Fills in the doclet that is already in the map. A field that names this type again finds the
    // entry and stops there.
    doclet.properties = this.#processComplexProperties(typedef.readFields());
  }

  #writeGestures(classdesc = ''): Doclet[] {
    return Object.entries(GESTURE_SECTIONS).flatMap(([name, id]) => {
      // Looks for the section's heading in the HTML of the class description, then cuts out the
      // next table with its tags.
      const marker = classdesc.indexOf(`<h3 id="${id}">`);
      const start = marker > 0 ? classdesc.indexOf('<table class=', marker) : -1;
      const end = classdesc.indexOf('</table>', start);
      // A section without its heading or a complete table gives no doclet. With `start` at -1 the
      // search for the end begins at the front of the text, but this check discards that result.
      if (start < 0 || end < 0) return [];
      const longname = `${this.#owner}.${name}`;
      return {
        id: longname,
        name,
        kind: 'member',
        longname,
        description: classdesc.slice(start, end + '</table>'.length),
        memberof: this.#owner,
        meta: this.#meta && { ...this.#meta },
        zqfragment: true,
      } satisfies Doclet;
    });
  }
}

/** The documentation of a component's element. */
export function generateDoclets(component: ComponentRecord): Doclet[] {
  // A new writer for each call keeps the named types of one component out of the next one's list.
  return new DocletWriter(component).write();
}
