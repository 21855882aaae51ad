import type { PlainRecord } from 'zqs/zqcore-base';
import type { PropertyChangeDetail } from 'zqs/zqcustomelement';
import { AttributeUtils } from 'zqs/zqcustomelement-utils';
import { services } from 'zqs/zqservices';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';

interface ComponentElement extends Element {
  /** Native elements have none. */
  setProperty?(path: string, value: unknown): void;
}

/** By these, fields tell of what users enter. */
const ENTERING = ['input', 'valueChanged'];

/** What stays as long as the content does. To follow that would only cost. */
const FIXED = new Set([
  'componentElement',
  'datasource',
  'key',
  'mode',
  'columnIndex',
  'columnKey',
  'rowExtent',
  'columnExtent',
]);

const isPrimitive = (value: unknown) => Object(value) !== value;

/** The field that shows what it has refused. */
function findRefused(content: Element): Element | undefined {
  return [...content.querySelectorAll('*')].find((field) => services.getOpenEntry?.(field) === 'refused');
}

/** Whether the news of a row may answer to what people have entered in other cells of it. */
function areAnswer(content: Element): boolean {
  const { entered = [] } = services.getFieldsInUse?.() ?? {};
  const isBeside = (field: Element) => !content.contains(field) && content.parentElement?.contains(field);
  return [...entered].some(isBeside);
}

/**
 * What a template is told of a row. Cells are made anew when their row changes; only where users have entered something,
 * or are in a field, does what the template has made stay and show the news. Where a cell can do neither, the news wait
 * until the user leaves it, for which its table or data grid looks.
 */
export class FollowingContext {
  /** Whether somebody has entered something in what the template has made. */
  hasEntry = false;
  /** The plain values that the context has been given last. */
  #given: PlainRecord;
  /** What the bindings in the content know. Components are given copies of it later on. */
  readonly #first: PlainRecord;

  /**
   * @param context is to be handed to the template afterwards
   * @param whole all that the template is told, if the context is only the `item` in it
   */
  constructor(
    private context: PlainRecord,
    private readonly engine: TemplateEngine,
    private readonly template: Element,
    private whole: PlainRecord = context,
  ) {
    this.#given = { ...context };
    this.#first = whole;
    for (const [name, value] of Object.entries(context))
      if (!FIXED.has(name)) engine.defineTrackableProperty(context, name, value);
  }

  /** Has the contexts in a component learn of entries. */
  static noteEntries(root: Element, find: (target: Element) => FollowingContext | undefined): void {
    const note = ({ target, detail }: Event & { detail?: Partial<PropertyChangeDetail> }) => {
      const following = detail?.updatedFrom !== 'external' && find(target as Element);
      if (following) following.hasEntry = true;
    };
    for (const type of ENTERING) root.addEventListener(type, note, true);
  }

  /**
   * Shows the news in the content. False when it has to be made anew, or the news have to wait.
   * @param same the name of a record that is new, but only holds the value that it held before
   * @param isUrgent whether a field that has the focus gets a new value at once, unless somebody types there
   */
  update(content: Element, getNext: () => PlainRecord, same?: string, isUrgent = false): boolean {
    const field = content.querySelector(':focus') ? getFocusedField() : undefined;
    // Nothing would be lost.
    if (!field && !this.hasEntry) return false;
    const refused = findRefused(content);
    // Its user has pressed something else since, such as Cancel.
    if (!field && refused && !services.getFieldsInUse?.()) return false;
    const next = getNext();
    const { context } = this;
    const given = this.#given;
    const mayReplace = !field || (isUrgent && services.getOpenEntry?.(field) !== 'typed');
    if (!mayReplace && this.#wouldReplace(field, next)) return false;
    // Nobody follows a name that wasn't there.
    if (Object.keys(next).some((name) => !(name in context))) return false;
    this.#given = next;
    if (refused && areAnswer(content)) services.noteReport?.(refused);
    try {
      for (const name of Object.keys(context)) {
        // What a field has written stays until there is something else to show. Records may have changed inside.
        const isSame = name === same || (isPrimitive(next[name]) && Object.is(next[name], given[name]));
        if (!isSame && !FIXED.has(name)) context[name] = next[name];
      }
      this.#giveAnew(content);
    } catch {
      // The attempt to make other content tells why.
      return false;
    }
    return true;
  }

  /** Whether a field would get another value, and lose what the user has entered. */
  #wouldReplace(field: Element, next: PlainRecord): boolean {
    const whole = this.whole === this.context ? next : { ...this.whole, item: next };
    return this.engine.wouldReplace?.(field, this.#first, whole) ?? true;
  }

  /** Components that are given all of the context only look at it again when they get another record. */
  #giveAnew(content: Element): void {
    const { context, whole } = this;
    this.context = copyLive(context);
    this.whole = whole === context ? this.context : { ...whole, item: this.context };
    this.engine.giveAnew?.(
      content,
      new Map([
        [context, this.context],
        [whole, this.whole],
      ]),
    );
    const aliases = ['$current', this.template.getAttribute('data-zq-as')];
    const given = new Map(
      aliases.flatMap((alias) => [
        [`${alias}`, this.whole],
        [`${alias}.item`, this.whole.item],
      ]),
    );
    for (const element of content.querySelectorAll<ComponentElement>('*')) {
      for (const { name, value } of element.attributes) {
        const record = given.get(AttributeUtils.getExpressionInfo(value).expr ?? '');
        if (record) element.setProperty?.(AttributeUtils.attributeToPropertyName(name), record);
      }
    }
  }
}

/** Another record that follows the same changes. */
function copyLive(record: PlainRecord): PlainRecord {
  return Object.defineProperties({}, Object.getOwnPropertyDescriptors(record));
}

/**
 * The component with a value that has the focus. Of plain fields nobody knows which value they had before the user
 * typed, and whoever gives it to them again replaces the entry.
 */
export function getFocusedField(): Element | undefined {
  let element = document.activeElement;
  while (element && !element.localName.includes('-')) element = element.parentElement;
  return element && 'value' in element ? element : undefined;
}

/** Whether the user is at a text field of the browser's own, which can't tell whether somebody types there. */
export function isAtPlainText(): boolean {
  return getFocusedField() === undefined && document.activeElement?.matches(':read-write') === true;
}
