/** `zq-validation-group`: speaks for all fields of a form at once. */
import { CONTEXT_ATTR } from 'zqs/zqattributes';
import {
  type BaseComponent,
  CustomElementBridge,
  type DefinitionalElementContext,
  type DefinitionalImplementation,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { Logger } from 'zqs/zqlogger';
import { findMembers, isEditable, type Member } from './valid-members';
import { combineValidStates, type ValidState } from './value/valid-state';

export interface ValidationGroupProps {
  /**
   * The worst state of the fields inside. What disabled and read-only fields lack doesn't count. That of hidden fields
   * does, so a page takes out or disables those that nobody is to fill in.
   */
  onValidChanged?: ReadOnlyPropertyChanged<ValidState>;
}

declare global {
  interface TorvikComponents {
    /** Tells whether all the fields inside it are valid, and leads to the first that is not. */
    'zq-validation-group': {
      props: ValidationGroupProps;
      methods: Pick<zqValidationGroup, 'focusOn' | 'showMessages'> &
        Pick<BaseComponent, 'getNodeBySubId' | 'getSubIdByNode'>;
    };
  }
}

const FIRST_INVALID_SHOWN = '@firstInvalidShown';

/** Changes of a member that may change the state of the group. */
const CHANGES = ['validChanged', 'readonlyChanged', 'disabledChanged'];

/** What a disabled or read-only field lacks doesn't hold up the form. */
function getState(member: Member): ValidState {
  return member.valid === 'invalidHidden' && !isEditable(member) ? 'valid' : member.valid;
}

export class zqValidationGroup implements DefinitionalImplementation {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<ValidationGroupProps>['props'];
  readonly #observer = new MutationObserver((records) => this.#handleMutations(records));
  /** The fields and groups inside, with the state that each of them has for the group. */
  readonly #members = new Map<Member, ValidState>();
  /** How many members have each state, so that a change of one doesn't ask all the others. */
  readonly #counts = new Map<ValidState, number>();

  constructor({ element, props }: DefinitionalElementContext<ValidationGroupProps>) {
    this.#element = element;
    this.#props = props;
  }

  /** The content has a busy context of its own, which must be there before the content. */
  createDOM(): void {
    this.#element.classList.add('zq-validation-group');
    const content = document.createElement('div');
    content.setAttribute(CONTEXT_ATTR, '');
    content.append(...this.#element.childNodes);
    this.#element.append(content);
  }

  connected(): void {
    this.#observer.observe(this.#element, { childList: true, subtree: true });
    this.#track();
  }

  disconnected(): void {
    this.#observer.disconnect();
    this.#release();
  }

  /** Has every field tell what is wrong with it, also those that the user hasn't touched yet. */
  showMessages(): void {
    for (const member of this.#getEditable()) member.showMessages?.();
  }

  /**
   * Focuses the first field, or with the key "@firstInvalidShown" the first one that shows an error.
   */
  focusOn(key?: string): void {
    if (key !== undefined && key !== FIRST_INVALID_SHOWN) {
      Logger.info("focusOn's parameter value is not '@firstInvalidShown' or empty, so it's a no-op.");
      return;
    }
    const members = key ? this.#getInvalidShown() : this.#getEditable();
    // One on a hidden tab can't take the focus.
    const member = members.find((candidate) => candidate.checkVisibility());
    if (member?.focusOn) member.focusOn(key);
    else member?.focus();
  }

  #getEditable(): Member[] {
    return [...this.#members.keys()].filter(isEditable);
  }

  /** In the order of the page. */
  #getInvalidShown(): Member[] {
    const isBefore = (member: Member, other: Member) =>
      member.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
    return this.#getEditable()
      .filter(({ valid }) => valid === 'invalidShown')
      .sort(isBefore);
  }

  #track(): void {
    this.#release();
    for (const member of findMembers(this.#element)) {
      for (const type of CHANGES) member.addEventListener(type, this.#update);
      this.#setState(member, getState(member));
    }
    this.#combine();
  }

  #release(): void {
    for (const member of this.#members.keys()) {
      for (const type of CHANGES) member.removeEventListener(type, this.#update);
    }
    this.#members.clear();
    this.#counts.clear();
  }

  readonly #update = ({ currentTarget }: Event) => {
    const member = currentTarget as Member;
    this.#setState(member, getState(member));
    this.#combine();
  };

  #setState(member: Member, state: ValidState): void {
    const previous = this.#members.get(member);
    if (previous) this.#counts.set(previous, (this.#counts.get(previous) ?? 0) - 1);
    this.#members.set(member, state);
    this.#counts.set(state, (this.#counts.get(state) ?? 0) + 1);
  }

  #combine(): void {
    const present = [...this.#counts].filter(([, count]) => count > 0);
    this.#props.valid = combineValidStates(present.map(([state]) => state));
  }

  /** What happens inside a member is its own affair. */
  #handleMutations(records: readonly MutationRecord[]): void {
    if (records.some(({ target }) => !this.#isInMember(target))) this.#track();
  }

  #isInMember(target: Node): boolean {
    for (let node: Node | null = target; node && node !== this.#element; node = node.parentNode) {
      if (this.#members.has(node as Member)) return true;
    }
    return false;
  }
}

CustomElementBridge.register('zq-validation-group', {
  metadata: {
    properties: {
      valid: {
        type: 'string',
        enumValues: ['invalidHidden', 'invalidShown', 'pending', 'valid'],
        readOnly: true,
        writeback: true,
      },
    },
    methods: { focusOn: {}, getNodeBySubId: {}, getSubIdByNode: {}, showMessages: {} },
    slots: {
      /** What holds the fields of the group. */
      '': {},
    },
    extension: { _CONSTRUCTOR: zqValidationGroup, _TRACK_CHILDREN: 'nearestCustomElement' },
  },
});
