import { ZqObject } from 'zqs/zqcore-base';
import { Message } from 'zqs/zqmessaging';

/** How valid a value-editing component is, judged by those of its messages that show now. */
export class ComponentValidity extends ZqObject {
  declare _compValid: unknown;
  declare _compMessages: readonly Message[] | null | undefined;
  /** The messages that show now. */
  declare _messages: Message[];
  declare _maxSeverity: number;
  declare _invalid: boolean;

  constructor(valid: unknown, messages?: readonly Message[] | null) {
    super(valid, messages);
  }

  override Init(valid: unknown, messages?: readonly Message[] | null): void {
    super.Init();
    this._initialize(valid, messages);
  }

  static isInvalid(messages: readonly Message[]): boolean {
    return !Message.isValid(messages);
  }

  update(valid: unknown, messages?: readonly Message[] | null): void {
    this._initialize(valid, messages);
  }

  _initialize(valid: unknown, messages?: readonly Message[] | null): void {
    this._compValid = valid;
    this._compMessages = messages;
    this._messages = this._getImmediateMessages();
    this._maxSeverity = Message.getMaxSeverity(this._messages);
    this._invalid = ComponentValidity.isInvalid(this._messages);
  }

  /** Leaves out what the component holds back until it is asked to show its messages. */
  _getImmediateMessages(): Message[] {
    return (this._compMessages ?? []).filter(
      (message) => !(message instanceof Message.ComponentMessage) || message.canDisplay(),
    );
  }
}
ZqObject.createSubclass(ComponentValidity, ZqObject, 'zq.ComponentValidity');
