import type { PlainRecord } from 'zqs/zqcore-base';
import { CustomElementUtils } from 'zqs/zqcustomelement-utils';
import { onNextTask } from 'zqs/zqtimerutils';
import type {} from '../layout/form-layout-element';
import { addBusyState } from './busy-state';
import { PROVIDED_EDGES } from './value-options';

type Form = HTMLElementTagNameMap['zq-form-layout'];

/** The options that a field takes from the form around it, with the properties of the form. */
const FORM_PROPERTIES = {
  readOnly: 'readonly',
  labelEdge: 'labelEdge',
  userAssistanceDensity: 'userAssistanceDensity',
} as const;
type Name = keyof typeof FORM_PROPERTIES;
const NAMES = Object.keys(FORM_PROPERTIES) as Name[];

/**
 * Lets a field of virtual nodes follow the form around it in what the page doesn't tell the field itself. Elsewhere
 * bindings do so.
 */
export class FormOptions {
  /** The options to which the page has given a value. */
  readonly #own: Set<string>;
  /** The forms around the field, the nearest first. That one follows the others in what it doesn't say. */
  #forms: Form[] = [];
  #hasFormLabel = false;
  #listening?: AbortController;
  #isFollowing = false;

  /** @param setOption sets an option of the field; without a value, to its default */
  constructor(
    given: PlainRecord,
    private readonly setOption: (name: Name, value: unknown) => void,
  ) {
    this.#own = new Set(NAMES.filter((name) => given[name] != null));
  }

  start(field: Element): void {
    for (let form = findForm(field); form; form = findForm(form)) this.#forms.push(form);
    // Forms label only what stands right in them.
    this.#hasFormLabel = field.matches(':is(zq-form-layout, .zq-form) > *, zq-label-value *');
    this.#listening = new AbortController();
    for (const name of NAMES) {
      for (const form of this.#forms) {
        const follow = () => {
          if (name === 'readOnly' && form.readonly) this.#lockLater(field);
          else this.#follow(name);
        };
        form.addEventListener(`${FORM_PROPERTIES[name]}Changed`, follow, this.#listening);
      }
      this.#follow(name);
    }
  }

  stop(): void {
    this.#listening?.abort();
    this.#forms = [];
  }

  /** Hears of every option that is set. One that has no value any more is for the form to say again. */
  noteSet(option: string, value: unknown): void {
    const name = NAMES.find((followed) => followed === option);
    if (!name || this.#isFollowing) return;
    if (value == null) this.#own.delete(name);
    else this.#own.add(name);
    this.#follow(name);
  }

  /** Pages that save what was entered lock the form while the focus is still on its way to the next field. */
  #lockLater(field: Element): void {
    const endBusyState = addBusyState(field, 'the form around it');
    onNextTask(() => {
      endBusyState();
      this.#follow('readOnly');
    });
  }

  #follow(name: Name): void {
    const [form] = this.#forms;
    if (!form || this.#own.has(name)) return;
    if (name === 'labelEdge' && !this.#hasFormLabel) return;
    const value = form[FORM_PROPERTIES[name]];
    this.#isFollowing = true;
    this.setOption(name, name === 'labelEdge' ? (PROVIDED_EDGES[value as 'top'] ?? value) : value);
    this.#isFollowing = false;
  }
}

/**
 * The form that a field or form of virtual nodes follows. What other components hold is theirs, unless they only put a
 * label to it.
 */
export function findForm(field: Element): Form | undefined {
  // What has yet to come into the page can't tell what binds it.
  if (!field.isConnected) return undefined;
  if (CustomElementUtils.getElementState(field)?.getBindingProviderType() === 'observable') return undefined;
  let around = field.parentElement;
  while (around && (!around.localName.includes('-') || around.localName === 'zq-label-value')) {
    around = around.parentElement;
  }
  return around?.localName === 'zq-form-layout' ? (around as Form) : undefined;
}
