/*
 * Completes the records of custom elements with what their registration states: slots, default
 * values and style classes that come with shared interfaces. The constructor goes once through the
 * given files and keeps syntax nodes in maps by tag or by widget name. `describe` then looks up a
 * tag in them, so it knows only what those files held. It takes the record from the component's
 * class where one was found, else from the element's type, writes the defaults into its properties
 * in place and returns a copy with slots and classes added.
 */
import { type CallExpression, type ExpressionWithTypeArguments, type Node, SyntaxKind } from 'typescript/ast';
import * as is from 'typescript/ast/is';
import { type ComponentSource, findComponents, isClass } from '../../component-compiler/analysis/components';
import { getDeclaration } from '../../component-compiler/analysis/declared-types';
import { setDefault } from '../../component-compiler/analysis/defaults';
import {
  describeComponent,
  describeElement,
  type ElementLine,
} from '../../component-compiler/analysis/element-record';
import { MemberReader } from '../../component-compiler/analysis/member-reader';
import type {
  ComponentRecord,
  PropertyRecords,
  SlotRecord,
  StyleClassRecord,
} from '../../component-compiler/analysis/metadata-records';
import type { SourceProgram } from '../../component-compiler/analysis/source-program';
import { type StaticMember, StaticValues } from '../../component-compiler/analysis/static-values';

/** What all elements mean by a slot of that name. */
const COMMON_SLOTS = new Map([
  ['contextMenu', 'A `zq-menu` that opens where the user asks for a menu, in place of that of the browser.'],
]);

/**
 * A quick test on the text, so that the constructor walks only files that mention a registration.
 * It has no `g` flag, as `test` would then keep its position from one file to the next.
 */
const REGISTRATION = /\b(customElement|__registerWidget|(CustomElementBridge|Composite)\.register)\(/;

/** Style classes that several elements know are named by the interfaces of the props that these have in common. */
function listCommonClasses({ props }: ElementLine, reader: MemberReader): StyleClassRecord[] {
  // The parent of a prop's declaration is the interface that holds it. The set makes each
  // interface count once, however many props come from it. Parents of another kind add nothing.
  const interfaces = new Set(props?.getProperties().map((prop) => getDeclaration(prop)?.parent));
  return [...interfaces].flatMap((declaration) => {
    if (!declaration || !is.isInterfaceDeclaration(declaration)) return [];
    const symbol = reader.checker.getSymbolAtLocation(declaration.name);
    return ((symbol && reader.readFacts(symbol).annotations.styleClasses) ?? []) as StyleClassRecord[];
  });
}

/** Knows what elements say where they are registered: their slots and default values, which no type tells. */
export class RegisteredElements {
  readonly #values: StaticValues;
  /**
   * By tag. Where two files have the same tag, the later one stays.
   */
  readonly #components = new Map<string, ComponentSource>();
  /** By tag. */
  readonly #metadata = new Map<string, Node | undefined>();
  /** The classes of widgets by name: "zq.zqTable". */
  readonly #widgets = new Map<unknown, Node>();

  /**
   * The files may include names that do not exist, since `findOwners` adds both `.ts` and `.tsx`
   * for an import without extension. The program has no source for these, and they are passed
   * over.
   */
  constructor({ checker, program }: SourceProgram, files: Iterable<string>) {
    this.#values = new StaticValues(checker);
    for (const file of files) {
      const source = program.getSourceFile(file);
      if (!source || !REGISTRATION.test(source.text)) continue;
      for (const component of findComponents(source, checker)) {
        this.#components.set(component.tagName, component);
        this.#metadata.set(component.tagName, this.#values.getMember(component.node, '_metadata'));
      }
      // Runs after the components of the same file, so a `register` call replaces the `_metadata`
      // that a class gave for the same tag. Only calls that are top-level statements of their own
      // count.
      for (const statement of source.statements) {
        if (!is.isExpressionStatement(statement)) continue;
        if (is.isCallExpression(statement.expression)) this.#readCall(statement.expression);
      }
    }
  }

  /**
   * One pattern serves both kinds of call: `__registerWidget` has the class as its third argument,
   * while `register` has the tag first and then a record, of which only `metadata` is kept.
   */
  #readCall({ expression, arguments: [name, record, widget] }: CallExpression): void {
    // Compares the text as it is written, so a function called by another name does not count.
    const called = expression.getText();
    if (called === '__registerWidget') this.#widgets.set(this.#values.read(name), widget);
    else if (/^(CustomElementBridge|Composite)\.register$/.test(called)) {
      this.#metadata.set(String(this.#values.read(name)), this.#values.getMember(record, 'metadata'));
    }
  }

  /**
   * Both steps for defaults change the same property records: first the options of the widget,
   * then the values in the metadata itself. Keep this order, as it decides which of them reaches a
   * record last.
   */
  describe(line: ElementLine): ComponentRecord {
    const { checker } = this.#values;
    const component = this.#components.get(line.tagName);
    const record = component ? describeComponent(component, checker) : describeElement(line, checker);
    const metadata = this.#metadata.get(line.tagName);
    const reader = new MemberReader(checker, line.tagName);
    const { properties = {} } = record;
    this.#addOptions(properties, metadata, line.tagName);
    this.#addDefaults(properties, this.#values.getMember(metadata, 'properties'), line.tagName);
    // A slot that the record already has replaces the one of the same name from the metadata.
    // Style classes are joined instead, those of the record first.
    return {
      ...record,
      slots: { ...this.#readSlots(metadata, reader), ...record.slots },
      styleClasses: [...(record.styleClasses ?? []), ...listCommonClasses(line, reader)],
    };
  }

  #readSlots(metadata: Node | undefined, reader: MemberReader): Record<string, SlotRecord> {
    const slots = this.#values.listMembers(this.#values.getMember(metadata, 'slots'));
    return Object.fromEntries(
      [...slots].map(([name, member]) => [name, this.#readSlot(name, member, reader)]),
    );
  }

  /**
   * The description and the comment stand after the annotations and so replace theirs. The common
   * text serves only where a slot has no description of its own, and `data` is left out where the
   * slot declares none.
   */
  #readSlot(name: string, { declaration, value }: StaticMember, reader: MemberReader): SlotRecord {
    const symbol = reader.checker.getSymbolAtLocation(declaration.name);
    const { annotations, description, docComment } = (symbol && reader.readFacts(symbol)) ?? {};
    const context = this.#values.listMembers(value).get('data')?.value;
    return {
      ...annotations,
      description: description ?? COMMON_SLOTS.get(name),
      ...(context && { data: reader.readFields(reader.checker.getTypeAtLocation(context)) }),
      docComment,
    };
  }

  /** The default options of a widget, which those of its own class go before. */
  #listOptions(widget: Node | undefined): Map<string, StaticMember> {
    // Climbs the `extends` clauses and stops at the first node that is not a class. The options of
    // the base come first in the new map, so own ones replace them: a base with `a: 1, b: 2` and a
    // class with `b: 3` give `a: 1, b: 3`.
    const component = this.#values.resolve(widget);
    if (!isClass(component)) return new Map();
    const clause = component.heritageClauses?.find(({ token }) => token === SyntaxKind.ExtendsKeyword);
    const own = this.#values.listMembers(this.#values.getMember(component, 'options'));
    const base = clause?.types[0] as ExpressionWithTypeArguments | undefined;
    return new Map([...this.#listOptions(base?.expression), ...own]);
  }

  /**
   * Follows the metadata to the widget's class: a `_WIDGET_NAME` of "zqTable" is looked up as
   * "zq.zqTable". A property takes the default of the option that its alias names, else of the
   * option with its own name. Without a widget name there are no options, and the records stay as
   * they are.
   */
  #addOptions(properties: PropertyRecords, metadata: Node | undefined, tagName: string): void {
    const extension = this.#values.getMember(metadata, 'extension');
    const name = this.#values.getMember(extension, '_WIDGET_NAME');
    const options = this.#listOptions(name && this.#widgets.get(`zq.${this.#values.read(name)}`));
    const aliases = this.#values.listMembers(this.#values.getMember(extension, '_ALIASED_PROPS'));
    for (const [property, record] of Object.entries(properties)) {
      const alias = aliases.get(property)?.value;
      const option = alias ? String(this.#values.read(alias)) : property;
      this.#setDefault(record, options.get(option)?.value, tagName);
    }
  }

  /**
   * Here `metadata` is the node that holds the properties by name, not the whole metadata. For a
   * property with nested ones the method calls itself with the `properties` of that member, so
   * both trees are walked in step.
   */
  #addDefaults(properties: PropertyRecords, metadata: Node | undefined, tagName: string): void {
    for (const [name, record] of Object.entries(properties)) {
      const member = this.#values.getMember(metadata, name);
      this.#setDefault(record, this.#values.listMembers(member).get('value')?.value, tagName);
      if (record.properties) {
        this.#addDefaults(record.properties, this.#values.getMember(member, 'properties'), tagName);
      }
    }
  }

  /**
   * A value that cannot be read throws before `setDefault` is called, which leaves the record as
   * it was. Errors other than a `SyntaxError` go on to the caller.
   */
  #setDefault(record: PropertyRecords[string], node: Node | undefined, tagName: string): void {
    if (!node) return;
    try {
      setDefault(record, this.#values.read(node), tagName, node);
    } catch (error) {
      // Only the running page knows it.
      if (!(error instanceof SyntaxError)) throw error;
    }
  }
}
