/**
 * What the documentation says of one thing: a module, class or element, or a member of these. Members name their owner
 * in `memberof`. Long names are unique; "#" leads to a member of an instance, "#event:" to an event, "." to what is
 * static.
 */
export interface Doclet {
  kind: DocletKind;
  name: string;
  longname: string;
  memberof?: string;
  /** The place on the page. For a nested property its path: "columns[].row". */
  id: string;
  scope?: 'instance' | 'static';
  access?: 'private' | 'protected';
  /** Abstract. */
  virtual?: boolean;
  /** A class that nobody may extend. */
  readonly?: boolean;
  hideconstructor?: boolean;
  inherited?: boolean;
  /** The long name of the member that this one is inherited from. */
  inherits?: string;
  /** Not for the pages. */
  zqhidden?: boolean;
  meta?: SourcePlace;

  description?: string;
  classdesc?: string;
  summary?: string;
  since?: string;
  version?: string;
  see?: string[];
  todo?: string[];
  author?: string[];
  license?: string;
  requires?: string[];
  mixes?: string[];
  fires?: string[];
  tyexamples?: Example[];
  /** Shown only with what is deprecated, for typed code or for plain code. */
  zqdeprecateddescription?: string;
  zqpldescription?: string;

  type?: DocletType;
  params?: ValueDoclet[];
  properties?: ValueDoclet[];
  returns?: ReturnDoclet[];
  exceptions?: ReturnDoclet[];
  this?: string;
  defaultvalue?: unknown;
  optional?: boolean;
  alias?: string;
  fullName?: string;
  zqwriteback?: boolean;
  zqvalues?: ValueDoclet[];
  zqvalueskeeporder?: boolean;
  zqkeepsortorder?: boolean;
  /** On a class one signature, on its members one for each kind of code that has its own. */
  tytype?: Signature | Signature[];
  tygenerictype?: Signature;
  /** One record without a target when all of it is deprecated, else those of its parts. */
  tydeprecated?: Deprecation | Deprecation[];
  /** Not for typed code. */
  tyignore?: boolean;
  zqpreview?: boolean;
  zqunsupportedthemes?: string[];

  /** An element, and what it is called where. */
  zqcomponent?: boolean;
  zqbindingelement?: boolean;
  zqslotcomponent?: boolean;
  domInterface?: string;
  camelCaseName?: string;
  tagWithoutBrackets?: string;
  pack?: string;

  /** The default slot; a named one; what a template in it is given, by the long name of a type. */
  zqchild?: boolean;
  zqslot?: boolean;
  zqtemplateslotprops?: string;
  zqslotitemprops?: string;
  zqtemplateslotname?: string;
  /** Parts of an element that `getNodeBySubId` finds, and the context that tells of one. */
  zqsubid?: boolean;
  zqnodecontext?: boolean;
  /** Only the component binding sets it. */
  zqbindingonly?: boolean;
  zqdecorator?: boolean;
  /** A piece of text that others show. */
  zqfragment?: boolean;

  isstyleclass?: boolean;
  isstyleset?: boolean;
  isstyletemplate?: boolean;
  isstylevariableset?: boolean;
  zqdisplayname?: string;
  zqstylescope?: 'protected';
  zqstylerelation?: string;
  zqstyletemplatetokens?: string[];
  zqstylevariables?: StyleVariable[];

  /** The id of the module to import. */
  zqmodule?: string;
  /** The module itself. */
  zqmodulecontainer?: boolean;
  /** What the module exports. */
  zqexports?: boolean;
  /** On the module itself: the long names of the classes and interfaces that it exports, wherever these are described. */
  zqpages?: string[];
  zqmodulereturn?: 'simple' | 'complex';
  zqtynoexport?: boolean;
  /** The module exports it as its default. */
  zqtydefault?: boolean;
  /** The name of a type in its source, where modules export it by another. */
  zqsourcename?: string;
  zqtymodule?: boolean;
  zqtynamespace?: string;
  zqtyexportastype?: string;

  zqstylingdoc?: boolean;
  zqoverviewdoc?: boolean;
  /** An overview without a table of contents. */
  zqnotoc?: boolean;
  /** What the navigator calls it. */
  zqPageTitle?: string;
}

export type DocletKind =
  | 'class'
  | 'interface'
  | 'namespace'
  | 'module'
  | 'member'
  | 'function'
  | 'event'
  | 'typedef'
  | 'mainpage'
  | 'source'
  | 'globalobj';

export interface SourcePlace {
  /** The path of the file. */
  filename: string;
  lineno?: number;
}

export interface DocletType {
  names: string[];
  /** The type as it was written, which alone tells what functions take and give. */
  parsedType?: { typeExpression: string };
}

/** A parameter, a property of a record, or one of the values that something may have. Dots lead to nested ones. */
export interface ValueDoclet {
  name: string;
  type?: DocletType;
  description?: string;
  optional?: boolean;
  /** A parameter that takes all further values. */
  isRest?: boolean;
  nullable?: boolean;
  defaultvalue?: unknown;
  tytype?: Signature[];
  tydeprecated?: Deprecation[];
  /** A key that components read while they run. */
  zqruntime?: boolean;
  properties?: ValueDoclet[];
  /** Where it is declared, if that isn't the place of its owner. */
  meta?: SourcePlace;
}

export interface ReturnDoclet {
  type?: DocletType;
  description?: string;
  tytype?: Signature;
  tydeprecated?: Deprecation[];
}

export interface Signature {
  target?: string;
  value?: string;
  /** Typed code, typed code with what is deprecated, or plain code. Default: "ty". */
  consumedBy?: 'ty' | 'tydep' | 'pl';
  for?: string;
  genericParameters?: { name: string; description?: string }[];
}

export interface Deprecation {
  type?: 'deprecated';
  /** The part that is deprecated. Without it, all is. */
  target?: string;
  for?: string;
  /** The deprecated types. */
  value?: string | string[];
  since?: string;
  until?: string;
  description?: string;
}

export interface Example {
  caption?: string;
  code: string;
}

export interface StyleVariable {
  name: string;
  formats?: string[];
  keywords?: string[];
  description?: string;
}
