/**
 * All that the compiler knows of a component. The members up to `docComment` in each record, and whatever annotations
 * add, stand in the metadata file; those of `CompilerNotes` are for the steps that follow.
 */

/** What a type is to the element layer and to people. */
export interface TypeRecord {
  /** "string", "object|null", "Array<number>". */
  type: string;
  /** The type as it is declared, with the names of other types. */
  reftype: string;
  enumValues?: (string | null)[];
  /** The type holds lists of records. */
  isArrayOfObject?: boolean;
}

/** A type that deserves a description of its own. */
export interface TypeDefinition extends Pick<DocComment, 'meta'> {
  name: string;
  description?: string;
  ignore?: boolean;
  /** "<K, D = object>". */
  genericsDeclaration?: string;
  /** Gives what the type holds, which may be the type itself. */
  readFields(): PropertyRecords;
}

/** What the comment in the source says of a member. */
export interface DocComment {
  description?: string;
  /** The member is not for pages. */
  ignore?: boolean;
  returns?: string;
  typedef?: TypeDefinition;
  /** Where the member is declared. */
  meta?: { filename: string; lineno: number };
}

/** Notes that no file shows. */
interface CompilerNotes {
  optional?: boolean;
  docComment?: DocComment;
}

/** Whatever design-time annotations say, such as `since` and `status`. */
interface Annotations {
  description?: string;
  status?: { type: string; since?: string; description?: string; [key: string]: unknown }[];
  [annotation: string]: unknown;
}

export type PropertyRecords = Record<string, PropertyRecord>;

export interface PropertyRecord extends TypeRecord, CompilerNotes, Annotations {
  readOnly?: boolean;
  writeback?: boolean;
  /** The default value. */
  value?: unknown;
  properties?: PropertyRecords;
  /** What an annotation says for other tools and, for a list of records, the fields of one. */
  extension?: { quelt?: { itemProperties: PropertyRecords }; [tool: string]: unknown };
}

export interface EventRecord extends CompilerNotes, Annotations {
  bubbles?: boolean;
  cancelable?: boolean;
  detail?: PropertyRecords;
}

export interface ParameterRecord extends TypeRecord, CompilerNotes, Annotations {
  name: string;
}

export interface MethodRecord extends CompilerNotes, Annotations {
  params?: ParameterRecord[];
  return: string;
}

export interface SlotRecord extends CompilerNotes, Annotations {
  implicitBusyContext?: boolean;
  /** For a slot that takes a template, what the template is given. */
  data?: PropertyRecords;
}

export interface DynamicSlotInformation {
  prop: string;
  isTemplate?: boolean;
}

/** A class that pages may put on an element, or on what they put into it. */
export interface StyleClassRecord {
  name: string;
  description?: string;
}

export interface ComponentRecord extends Annotations {
  /** The tag. */
  name: string;
  pack?: string;
  implements?: string[];
  properties?: PropertyRecords;
  events?: Record<string, EventRecord>;
  methods?: Record<string, MethodRecord>;
  slots?: Record<string, SlotRecord>;
  dynamicSlots?: Record<string, SlotRecord>;
  /** As the annotation of that name lists them. */
  styleClasses?: StyleClassRecord[];
  /** Global properties that the component takes as props, and the prop of its dynamic slots. */
  observedGlobalProps?: string[];
  dynamicSlot?: DynamicSlotInformation;
  docComment?: DocComment;
}
