/*
 * Turns the type of a component's props into the properties, events and slots of its element.
 * PropsReader goes over the props twice, since callbacks that tell of a changed property add to
 * records that the first pass makes. Which kind a prop is depends on its name and on the toolkit
 * types in its declaration, and MemberReader supplies the annotations, comments and fields.
 * Dynamic slots are checked last, when the properties are complete. analyzeProps is the way in,
 * with a fresh reader for each call, because the result is gathered in the reader's own fields.
 */
import { type Checker, SymbolFlags, type Type, type Symbol as TypeSymbol } from 'typescript/sync';
import { eventListenerPropertyToEventType, isEventListenerProperty } from 'zqs/zqattribute-names';
import { type ExceptionKey, TransformerError } from '../reports';
import {
  findToolkitTypes,
  getDeclaration,
  getDeclaringFile,
  getTypeNode,
  isLibraryProp,
  type ToolkitType,
} from './declared-types';
import type { MemberReader } from './member-reader';
import type { DynamicSlotInformation, EventRecord, PropertyRecords, SlotRecord } from './metadata-records';

/** What a component's props make of its element. */
export interface PropsAnalysis {
  properties: PropertyRecords;
  events: Record<string, EventRecord>;
  slots: Record<string, SlotRecord>;
  dynamicSlots: Record<string, SlotRecord>;
  dynamicSlot?: DynamicSlotInformation;
}

/** The prop through which a virtual-DOM component gets the content without a slot name. */
const DEFAULT_SLOT_PROP = 'children';

/** The name of a callback that hears of a property, as "onValueChanged" does. */
const CHANGE_CALLBACK = /^on([A-Z].*)Changed$/;

/**
 * A prop with the toolkit types found in its declaration, looked up once so that each later test
 * is a mere lookup by name.
 */
interface Member {
  symbol: TypeSymbol;
  types: ReturnType<typeof findToolkitTypes>;
}

function isOneOf({ types }: Member, ...names: ToolkitType[]): boolean {
  return names.some((name) => types.has(name));
}

/** Whether a prop comes from a library. Nobody can write that differently. */
function isForeign(symbol: TypeSymbol): boolean {
  // Matches declaration files of every module kind: ".d.ts", ".d.mts" and ".d.cts".
  return /\.d\.[cm]?ts$/.test(getDeclaringFile(symbol));
}

/** What a callback is called with. */
function getArgumentType({ symbol }: Member, checker: Checker): Type | undefined {
  // An optional callback includes `undefined`, which would hide its call signatures.
  const callback = checker.getNonNullableType(checker.getTypeOfSymbol(symbol));
  // Gives undefined for a prop that can't be called as well as for a callback without parameters.
  const [parameter] = callback.getCallSignatures()[0]?.getParameters() ?? [];
  return parameter && checker.getTypeOfSymbol(parameter);
}

/** Sorts the props of a component into properties, events and slots, by the toolkit's types that they have. */
class PropsReader {
  /**
   * Filled in place by the methods below, so that one instance serves for one read.
   */
  readonly #analysis: PropsAnalysis = { properties: {}, events: {}, slots: {}, dynamicSlots: {} };
  readonly #dynamicSlots: Member[] = [];

  constructor(
    readonly reader: MemberReader,
    readonly props: Type,
  ) {}

  read(observed: ReadonlySet<string>): PropsAnalysis {
    // The prop for default content is kept even where a library declares it, since it makes a
    // slot. Other props of libraries and the observed global ones are dropped.
    const members = this.props
      .getProperties()
      .filter(({ name }) => !observed.has(name))
      .filter((symbol) => symbol.name === DEFAULT_SLOT_PROP || !isLibraryProp(symbol))
      .map((symbol) => ({ symbol, types: findToolkitTypes(getTypeNode(symbol), this.reader.checker) }));
    const isChange = (member: Member) => isOneOf(member, 'PropertyChanged', 'ReadOnlyPropertyChanged');
    // Change callbacks are held back here, so they never reach the events, although their names
    // look like those of listeners.
    for (const member of members) if (!isChange(member)) this.#readMember(member);
    // Their properties are known by now.
    for (const member of members) if (isChange(member)) this.#readChange(member);
    // Has to come after both passes: the property that names the slots may stand anywhere among
    // the props.
    this.#validateDynamicSlots();
    return this.#analysis;
  }

  #report(key: ExceptionKey, { symbol }: Member, message: string): void {
    if (isForeign(symbol)) return;
    TransformerError.reportException(key, this.reader.componentName, message, getDeclaration(symbol));
  }

  /**
   * The order of the tests matters. A name in the form of a listener decides before any type does,
   * and what matches no test becomes a property.
   */
  #readMember(member: Member): void {
    const { symbol } = member;
    if (isEventListenerProperty(symbol.name)) this.#readEvent(member);
    else if (isOneOf(member, 'DynamicSlots', 'DynamicTemplateSlots')) this.#readDynamicSlots(member);
    else if (
      symbol.name === DEFAULT_SLOT_PROP ||
      isOneOf(member, 'Slot', 'TemplateSlot', 'ComponentChildren')
    ) {
      this.#checkDefaultSlot(member);
      // The default slot is recorded under the empty name, the others under the name of their
      // prop.
      this.#analysis.slots[symbol.name === DEFAULT_SLOT_PROP ? '' : symbol.name] = this.#readSlot(member);
    } else this.#analysis.properties[symbol.name] = this.reader.readProperty(symbol, this.props);
  }

  /**
   * Marks the property that a change callback belongs to as writeback, and makes its record first
   * if no prop declares it.
   */
  #readChange(member: Member): void {
    const { symbol } = member;
    const [, capitalized] = symbol.name.match(CHANGE_CALLBACK) ?? [];
    if (!capitalized) {
      const message = `Writeback property callback found, but property '${symbol.name}' does not meet the 'on[Property]Changed' naming syntax.`;
      this.#report('WRITEBACK_MISSING_PREFIX', member, message);
    }
    const { properties } = this.#analysis;
    // "onValueChanged" leaves "Value", and "onValue" then goes through the same conversion that
    // names events, so that both follow one rule for capitals.
    const name = eventListenerPropertyToEventType(`on${capitalized}`);
    // Must be worked out before the property is added below, for afterwards it would exist in any
    // case and not be marked as read-only.
    const isReadOnly = isOneOf(member, 'ReadOnlyPropertyChanged') || !Object.hasOwn(properties, name);
    // Pages can't set such a property, so that only its callback tells the type.
    if (!Object.hasOwn(properties, name)) {
      // For `onValueChanged: PropertyChanged<string>`, the record is read from the callback's
      // symbol, but with the type of its argument and the node `string` as the declared type.
      const type = getArgumentType(member, this.reader.checker);
      const callback = member.types.get('ReadOnlyPropertyChanged') ?? member.types.get('PropertyChanged');
      properties[name] = this.reader.readProperty(symbol, this.props, type, callback?.typeArguments?.[0]);
    }
    // Changes the existing record in place, so what the first pass read of the property stays.
    // `readOnly` is only ever added here, never set to false.
    Object.assign(properties[name], { ...(isReadOnly && { readOnly: true }), writeback: true });
  }

  /**
   * Records a callback prop as an event, with the fields of its argument as the event's detail.
   */
  #readEvent(member: Member): void {
    const { symbol } = member;
    if (!isOneOf(member, 'Action', 'CancelableAction')) {
      // A callback without an action type is left out without a report for trees, and where a
      // library declares it, as nobody here can change that declaration.
      if (this.reader.isForTrees || isForeign(symbol)) return;
      // The name hints at what was meant: "onValueChanged" suggests PropertyChanged,
      // "onValueClick" suggests Action.
      const type = CHANGE_CALLBACK.test(symbol.name) ? 'PropertyChanged' : 'Action';
      const message = `Callback '${symbol.name}' raises no event. Did you mean to declare it as type '${type}'?`;
      this.#report('UNSUPPORTED_CALLBACK_TYPE', member, message);
    }
    const { annotations, description, docComment } = this.reader.readFacts(symbol);
    const type = getArgumentType(member, this.reader.checker);
    // A primitive or a union has no fields of its own to list, so such an event gets no `detail`.
    const hasFields = type && (type.isObjectType() || type.isIntersectionType());
    // The annotations come first, so that what the types and the description say replaces entries
    // of the same name.
    this.#analysis.events[eventListenerPropertyToEventType(symbol.name)] = {
      ...annotations,
      ...(isOneOf(member, 'Bubbling') && { bubbles: true }),
      ...(isOneOf(member, 'CancelableAction') && { cancelable: true }),
      ...(description && { description }),
      ...(hasFields && { detail: this.reader.readFields(type) }),
      docComment,
    };
  }

  /**
   * Reports both mismatches between name and type: default content with a type that isn't for it,
   * and the type for default content on a prop of another name.
   */
  #checkDefaultSlot(member: Member): void {
    if (this.reader.isForTrees) return;
    const { symbol } = member;
    const isDefault = symbol.name === DEFAULT_SLOT_PROP;
    const typeName = getTypeNode(symbol)?.getText() ?? 'unknown';
    if (isDefault && !isOneOf(member, 'ComponentChildren', 'Slot')) {
      const message = `Unsupported type '${typeName}' for reserved default slot property name '${DEFAULT_SLOT_PROP}'.`;
      this.#report('UNSUPPORTED_DEFAULT_SLOT_TYPE', member, message);
    }
    if (!isDefault && isOneOf(member, 'ComponentChildren')) {
      const message = `'${typeName}' is reserved for default slot property name '${DEFAULT_SLOT_PROP}'. Did you mean to declare this property as type 'Slot'?`;
      this.#report('COMPONENT_CHILDREN_NOT_DEFAULT_SLOT', member, message);
    }
  }

  /**
   * Serves for plain, template and dynamic slots alike. Only the two template types carry the type
   * of what the template is given.
   */
  #readSlot({ symbol, types }: Member): SlotRecord {
    const { annotations, description, docComment } = this.reader.readFacts(symbol);
    const template = types.get('TemplateSlot') ?? types.get('DynamicTemplateSlots');
    // The type argument may be missing, as in a bare `TemplateSlot`. Then `context` stays
    // undefined.
    const [contextNode] = template?.typeArguments ?? [];
    const context = contextNode && this.reader.checker.getTypeFromTypeNode(contextNode);
    const typedef = context && this.reader.describeTypeDefinition(symbol, context);
    // `data` tells a template slot from a plain one: without a context type it is still there, but
    // empty.
    return {
      ...annotations,
      ...(types.has('ImplicitBusyContext') && { implicitBusyContext: true }),
      ...(template && { data: context ? this.reader.readFields(context) : {} }),
      ...(description && { description }),
      ...(symbol.flags & SymbolFlags.Optional && { optional: true }),
      docComment: { ...docComment, ...(typedef && { typedef }) },
    };
  }

  #readDynamicSlots(member: Member): void {
    const { name } = member.symbol;
    const isTemplate = isOneOf(member, 'DynamicTemplateSlots');
    this.#analysis.dynamicSlots[name] = this.#readSlot(member);
    // Holds one prop. If there are several, the last one read stands here, while `dynamicSlots`
    // and the check below cover each of them.
    this.#analysis.dynamicSlot = { prop: name, ...(isTemplate && { isTemplate }) };
    this.#dynamicSlots.push(member);
  }

  /** Somebody must tell the page which slots there are: the property that names them. */
  #validateDynamicSlots(): void {
    // `dynamicSlotDef` isn't a field of its own in the record but comes in among the annotations,
    // and its value is the name of the prop for the slots.
    const defined = Object.values(this.#analysis.properties).map(({ dynamicSlotDef }) => dynamicSlotDef);
    for (const member of this.#dynamicSlots) {
      if (defined.includes(member.symbol.name)) continue;
      const message = `Dynamic slots were defined for this component, but no Property with a matching 'dynamicSlotDef' metadata value of "${member.symbol.name}" was found.`;
      this.#report('MISSING_DYNAMIC_SLOT_DEF', member, message);
    }
  }
}

/** @param observed global properties that the component takes as props, which its element has anyway */
export function analyzeProps(
  reader: MemberReader,
  props: Type,
  observed: ReadonlySet<string>,
): PropsAnalysis {
  return new PropsReader(reader, props).read(observed);
}
