import { getJSDocTags, getTextOfJSDocComment, type Node } from 'typescript/ast';
import {
  isExpressionStatement,
  isImportTypeNode,
  isTypeQueryNode,
  isTypeReferenceNode,
} from 'typescript/ast/is';
import {
  type Checker,
  type JSDocTagInfo,
  SymbolFlags,
  type Type,
  type Symbol as TypeSymbol,
} from 'typescript/sync';
import { readAnnotations } from './annotations';
import {
  type ComponentSource,
  findObservedGlobalProps,
  findPropsType,
  getElementInterfaceName,
  isClass,
} from './components';
import { getDeclaration, getDeclaringFile, resolveName } from './declared-types';
import { updateDefaultsFromDefaultProps } from './defaults';
import { MemberReader } from './member-reader';
import type { ComponentRecord, MethodRecord } from './metadata-records';
import { describeMethod, findElementMethods } from './methods';
import { analyzeProps } from './props';

/** What the map of all components says of an element, whichever form its component has. */
export interface ElementLine {
  tagName: string;
  symbol: TypeSymbol;
  props?: Type;
  methods: readonly TypeSymbol[];
}

function readLine(symbol: TypeSymbol, checker: Checker): ElementLine {
  const line = checker.getTypeOfSymbol(symbol);
  return {
    tagName: symbol.name,
    symbol,
    props: checker.getTypeOfPropertyOfType(line, 'props'),
    methods: checker.getTypeOfPropertyOfType(line, 'methods')?.getProperties() ?? [],
  };
}

function getElementMap(checker: Checker, name = 'TorvikComponents'): Type | undefined {
  const map = checker.resolveName(name, SymbolFlags.Interface);
  return map && checker.getDeclaredTypeOfSymbol(map);
}

/** The lines of `TorvikComponents`, or of another such map, that the loaded files bring. */
export function findElementLines(checker: Checker, map?: string): ElementLine[] {
  const lines = getElementMap(checker, map)?.getProperties() ?? [];
  return lines.map((symbol) => readLine(symbol, checker));
}

function orNothing<T extends object>(record: T): T | undefined {
  return Object.keys(record).length > 0 ? record : undefined;
}

function withoutEmpty(record: ComponentRecord): ComponentRecord {
  return Object.fromEntries(
    Object.entries(record).filter(([, value]) => value !== undefined),
  ) as ComponentRecord;
}

interface ElementParts {
  tagName: string;
  props?: Type;
  methods: readonly TypeSymbol[];
  /** What has the comments on the element: its class and its line in the map, which goes before. */
  symbols: readonly TypeSymbol[];
  observed: readonly string[];
}

function describeParts(parts: ElementParts, reader: MemberReader): ComponentRecord {
  const { tagName, props, methods, symbols, observed } = parts;
  const facts = symbols.map((symbol) => reader.readFacts(symbol));
  const { implements: interfaces, ...annotations } = Object.assign(
    {},
    ...facts.map((fact) => fact.annotations),
  );
  const members = props && analyzeProps(reader, props, new Set(observed));
  const description = facts.findLast((fact) => fact.description)?.description;
  const ignore = facts.some(({ docComment }) => docComment.ignore);
  const methodRecords = methods.map((symbol): [string, MethodRecord] => [
    symbol.name,
    describeMethod(symbol, reader),
  ]);
  return withoutEmpty({
    name: tagName,
    implements: [getElementInterfaceName(tagName), ...[interfaces ?? []].flat()],
    ...annotations,
    description,
    properties: members && orNothing(members.properties),
    events: members && orNothing(members.events),
    slots: members && orNothing(members.slots),
    dynamicSlots: members && orNothing(members.dynamicSlots),
    methods: orNothing(Object.fromEntries(methodRecords)),
    dynamicSlot: members?.dynamicSlot,
    observedGlobalProps: observed.length > 0 ? [...observed] : undefined,
    docComment: { description, ...(ignore && { ignore }), meta: facts[0].docComment.meta },
  });
}

/** Describes the element of a component of any form, from its line in `TorvikComponents`. */
export function describeElement(line: ElementLine, checker: Checker): ComponentRecord {
  const reader = new MemberReader(checker, line.tagName);
  return describeParts({ ...line, symbols: [line.symbol], observed: [] }, reader);
}

export function findElementLine(
  { tagName }: Pick<ComponentSource, 'tagName'>,
  checker: Checker,
): ElementLine | undefined {
  const symbol = getElementMap(checker)?.getProperty(tagName);
  return symbol && readLine(symbol, checker);
}

/** What a type names: another type, or a value by `typeof`. */
function getNamed(node: Node): Node | undefined {
  if (isTypeReferenceNode(node)) return node.typeName;
  if (isTypeQueryNode(node)) return node.exprName;
  return isImportTypeNode(node) ? node.qualifier : undefined;
}

/** The files that the props of a component stand in, and those of the types that they name. */
export function findPropsFiles(component: ComponentSource, checker: Checker): string[] {
  const props = findElementLine(component, checker)?.props ?? findPropsType(component, checker);
  const symbols = new Set(props?.getProperties());
  /** Each question to the checker takes its time, and a large file names the same types again and again. */
  const asked = new Set<string>();
  const visit = (node: Node): void => {
    const name = getNamed(node);
    const question = name && `${node.getSourceFile().fileName} ${node.getText()}`;
    if (question && !asked.has(question)) {
      asked.add(question);
      const symbol = resolveName(name, checker);
      if (symbol) symbols.add(symbol);
    }
    node.forEachChild(visit);
  };
  // The loop also comes to those that it finds on its way.
  for (const symbol of symbols) {
    if (!/\.d\.[cm]?ts$/.test(getDeclaringFile(symbol))) getDeclaration(symbol)?.forEachChild(visit);
  }
  // Members of mapped types, such as `ObservedGlobalProps`, stand nowhere.
  return [...new Set([...symbols].map(getDeclaringFile))].filter((file) => file !== '');
}

/** The checker gives the class itself for one that stands in an expression. */
function getInstanceType(type: Type): Type {
  return type.getConstructSignatures()[0]?.getReturnType() ?? type;
}

/** A statement has no symbol that the checker could ask. */
function readTags(statement: Node): JSDocTagInfo[] {
  return getJSDocTags(statement).map(({ tagName, comment }) => ({
    name: tagName.text,
    text: getTextOfJSDocComment(comment),
  }));
}

/** Describes a virtual-DOM component. What its line in `TorvikComponents` says goes before what its class does. */
export function describeComponent(component: ComponentSource, checker: Checker): ComponentRecord {
  const { tagName, name, node, argument } = component;
  const isElsewhere = argument !== undefined && argument.getSourceFile() !== node.getSourceFile();
  const reader = new MemberReader(checker, name, isElsewhere);
  const line = findElementLine(component, checker);
  const type = checker.getTypeAtLocation(node);
  const observed = findObservedGlobalProps(component, checker);
  // What is registered where it is written has its comment on what takes the element: a constant, an export or nothing.
  const holder = argument?.parent.parent;
  const record = describeParts(
    {
      tagName,
      props: line?.props ?? findPropsType(component, checker),
      methods: line?.methods ?? (isClass(node) ? findElementMethods(getInstanceType(type)) : []),
      symbols: [type.getSymbol(), holder && checker.getSymbolOfNode(holder), line?.symbol].filter(
        (symbol) => symbol !== undefined,
      ),
      observed,
    },
    reader,
  );
  if (holder && isExpressionStatement(holder))
    Object.assign(record, readAnnotations(readTags(holder), name, node));
  updateDefaultsFromDefaultProps(component, record.properties ?? {}, new Set(observed));
  return record;
}
