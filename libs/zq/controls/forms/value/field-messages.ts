import { Message } from 'zqs/zqmessaging';
import { toMessages } from './error-messages';
import type { ValidState } from './valid-state';

/** What the page sees of a field. */
export interface FieldState {
  value: unknown;
  /** The application's own messages. They show at once. */
  messagesCustom: readonly Message[];
  messagesShown: readonly Message[];
  /** Held back until the field is asked to show its messages. */
  messagesHidden: readonly Message[];
  valid: ValidState;
}

/** Keeps the state of a field and announces its changes. */
export interface FieldStore {
  readonly state: Readonly<FieldState>;
  /** @param event the user's, where that is what caused the change */
  store<N extends Exclude<keyof FieldState, 'value'>>(name: N, value: FieldState[N], event?: unknown): void;
}

type OwnList = 'messagesShown' | 'messagesHidden';

const { ComponentMessage } = Message;
const { SHOWN, HIDDEN } = ComponentMessage.DISPLAY;

/** Whether the field raised the message itself, by checking its value. */
function isOwn(message: Message): boolean {
  return message instanceof ComponentMessage && message._isMessageAddedByComponent();
}

/** A copy that nobody can change, since it is shared with the page. */
function freeze({ summary, detail, severity }: Message): Message {
  return Object.freeze(new Message(summary, detail, severity));
}

/** The messages of a field: the application's, and those that tell why its value was refused. */
export class FieldMessages {
  constructor(private readonly field: FieldStore) {}

  /** What the messages say of the field, without regard to checks that still run. */
  get verdict(): Exclude<ValidState, 'pending'> {
    const { messagesShown, messagesHidden } = this.field.state;
    if (!Message.isValid(messagesShown)) return 'invalidShown';
    return Message.isValid(messagesHidden) ? 'valid' : 'invalidHidden';
  }

  /** Whether the user sees why the field itself refused a value. */
  areOwnInvalid(): boolean {
    return !Message.isValid(this.field.state.messagesShown.filter(isOwn));
  }

  /** @param context the code of the validation that failed */
  add(list: OwnList, errors: readonly unknown[], event?: unknown, context = 0): void {
    const display = list === 'messagesShown' ? SHOWN : HIDDEN;
    const messages = errors.flatMap((error) => toMessages(error, { context, display }));
    this.#store(list, [...this.field.state[list], ...messages], event);
  }

  /** Removes all, also the application's. */
  clear(event?: unknown): void {
    this.#store('messagesHidden', [], event);
    this.#store('messagesShown', [], event);
    this.#store('messagesCustom', [], event);
  }

  /** Leaves only the application's. */
  clearOwn(): void {
    this.#store('messagesHidden', []);
    const others = this.field.state.messagesShown.filter((message) => !isOwn(message));
    if (others.length < this.field.state.messagesShown.length) this.#store('messagesShown', others);
  }

  /** Takes in that the application has given other messages. */
  showCustom(event?: unknown): void {
    const { messagesCustom, messagesShown } = this.field.state;
    this.#store('messagesShown', [...messagesShown.filter(isOwn), ...messagesCustom.map(freeze)], event);
  }

  /** Shows what was held back. */
  reveal(): void {
    const { messagesShown, messagesHidden } = this.field.state;
    if (messagesHidden.length === 0) return;
    const revealed = messagesHidden.map((message) => {
      const { summary, detail, severity } = message;
      const { isSummaryOwn } = message instanceof ComponentMessage ? message._options : {};
      return new ComponentMessage(summary, detail, severity, { display: SHOWN, isSummaryOwn });
    });
    this.#store('messagesHidden', []);
    this.#store('messagesShown', [...messagesShown, ...revealed]);
  }

  #store(list: 'messagesCustom' | OwnList, messages: readonly Message[], event?: unknown): void {
    // Most fields never have any.
    if (messages.length > 0 || this.field.state[list].length > 0) this.field.store(list, messages, event);
  }
}
