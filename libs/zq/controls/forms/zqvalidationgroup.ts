/** `zq-validation-group`: speaks for all fields of a form at once. */
import { CONTEXT_ATTR } from 'zqs/zqattributes';
import {
  CustomElementBridge,
  type DefinitionalElementContext,
  type DefinitionalImplementation,
  type ReadOnlyPropertyChanged,
} from 'zqs/zqcomponentcore';
import { Logger } from 'zqs/zqlogger';
import { findMembers, isEditable, type Member } from './valid-members';
import { combineValidStates, type ValidState } from './value/valid-state';

export interface ValidationGroupProps {
  /** The worst state of the fields inside. What fields lack that nobody can fill in doesn't count. */
  onValidChanged?: ReadOnlyPropertyChanged<ValidState>;
}

declare global {
  interface TorvikComponents {
    'zq-validation-group': {
      props: ValidationGroupProps;
      methods: Pick<zqValidationGroup, 'focusOn' | 'showMessages'>;
    };
  }
}

const FIRST_INVALID_SHOWN = '@firstInvalidShown';

/** Changes of a member that may change the state of the group. */
const CHANGES = ['validChanged', 'readonlyChanged', 'disabledChanged'];

export class zqValidationGroup implements DefinitionalImplementation {
  readonly #element: HTMLElement;
  readonly #props: DefinitionalElementContext<ValidationGroupProps>['props'];
  readonly #observer = new MutationObserver((records) => this.#handleMutations(records));
  #members: Member[] = [];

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
    for (const member of this.#members.filter(isEditable)) member.showMessages?.();
  }

  /**
   * Focuses the first field, or with the key "@firstInvalidShown" the first one that shows an error.
   */
  focusOn(key?: string): void {
    if (key !== undefined && key !== FIRST_INVALID_SHOWN) {
      Logger.info("focusOn's parameter value is not '@firstInvalidShown' or empty, so it's a no-op.");
      return;
    }
    const members = key ? this.#getInvalidShown() : this.#members.filter(isEditable);
    // One on a hidden tab can't take the focus.
    const member = members.find((candidate) => candidate.checkVisibility());
    if (member?.focusOn) member.focusOn(key);
    else member?.focus();
  }

  /** In the order of the page. */
  #getInvalidShown(): Member[] {
    const isBefore = (member: Member, other: Member) =>
      member.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1;
    return this.#members
      .filter((member) => isEditable(member) && member.valid === 'invalidShown')
      .sort(isBefore);
  }

  #track(): void {
    this.#release();
    this.#members = findMembers(this.#element);
    for (const member of this.#members) {
      for (const type of CHANGES) member.addEventListener(type, this.#update);
    }
    this.#update();
  }

  #release(): void {
    for (const member of this.#members) {
      for (const type of CHANGES) member.removeEventListener(type, this.#update);
    }
    this.#members = [];
  }

  readonly #update = () => {
    // Its user could neither see what holds up the form nor mend it.
    const isBeyondReach = (member: Member) => member.valid === 'invalidHidden' && !isEditable(member);
    const members = this.#members.filter((member) => !isBeyondReach(member));
    this.#props.valid = combineValidStates(members.map(({ valid }) => valid));
  };

  /** What happens inside a member is its own affair. */
  #handleMutations(records: readonly MutationRecord[]): void {
    const isOutside = (node: Node) => !this.#members.some((member) => member.contains(node));
    if (records.some(({ target }) => isOutside(target))) this.#track();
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
    methods: { focusOn: {}, showMessages: {} },
    extension: { _CONSTRUCTOR: zqValidationGroup, _TRACK_CHILDREN: 'nearestCustomElement' },
  },
});
