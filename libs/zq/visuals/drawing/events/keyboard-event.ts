/*
 * Wraps native keyboard events so that listeners can compare key codes without caring which key
 * typed certain characters. Init looks up the typed character first and falls back to the
 * browser's own code; the static tests for plus, equals, minus and underscore then judge that code
 * together with Shift. Which codes the keys beside the digits have is settled once, when the
 * module loads.
 */
import { Agent } from '../page/agent';
import { BaseEvent } from './base-event';

// The keys for plus and minus beside the digits have other codes in Firefox than elsewhere.
const GECKO_PLUS = 61;
const GECKO_MINUS = 173;
const WEBKIT_PLUS = 187;
const WEBKIT_MINUS = 189;
const isGecko = Agent.browser === 'firefox';
const PLUS = isGecko ? GECKO_PLUS : WEBKIT_PLUS;
const MINUS = isGecko ? GECKO_MINUS : WEBKIT_MINUS;

/** The codes that these characters have on American keyboards. Elsewhere they are typed with other keys. */
const CHARACTERS = new Map([
  ['+', 107],
  ['-', 109],
  ['<', 188],
  ['>', 190],
  ['[', 219],
  [']', 221],
]);

/** Whether the release of a key tells that Shift and Tab have led here, where Shift is let go first. */
export function isShiftOfTab({ type, keyCode }: { type?: string; keyCode: number }): boolean {
  return type === 'keyup' && keyCode === LumoKeyboardEvent.SHIFT;
}

/**
 * The tests below read nothing else, so a plain object with these two fields serves as well as an
 * event.
 */
type Key = Pick<LumoKeyboardEvent, 'keyCode' | 'shiftKey'>;

export class LumoKeyboardEvent extends BaseEvent<KeyboardEvent> {
  static readonly KEYDOWN = 'keydown';
  static readonly KEYPRESS = 'keypress';
  static readonly KEYUP = 'keyup';

  static readonly TAB = 9;
  static readonly ENTER = 13;
  static readonly SHIFT = 16;
  static readonly ESCAPE = 27;
  static readonly SPACE = 32;
  static readonly PAGE_UP = 33;
  static readonly PAGE_DOWN = 34;
  static readonly LEFT_ARROW = 37;
  static readonly UP_ARROW = 38;
  static readonly RIGHT_ARROW = 39;
  static readonly DOWN_ARROW = 40;
  static readonly ZERO = 48;
  static readonly NUMPAD_ZERO = 96;
  static readonly NUMPAD_PLUS = 107;
  static readonly NUMPAD_MINUS = 109;
  static readonly F2 = 113;
  static readonly GECKO_PLUS = GECKO_PLUS;
  static readonly GECKO_MINUS = GECKO_MINUS;
  static readonly WEBKIT_PLUS = WEBKIT_PLUS;
  static readonly WEBKIT_MINUS = WEBKIT_MINUS;
  static readonly OPEN_ANGLED_BRACKET = 188;
  static readonly CLOSE_ANGLED_BRACKET = 190;
  static readonly OPEN_BRACKET = 219;
  static readonly CLOSE_BRACKET = 221;

  declare bubbles: boolean;
  declare cancelable: boolean;
  declare view: Window | null;
  declare charCode: number;
  declare keyCode: number;
  declare location: number;
  /** Also true for the Command key. */
  declare ctrlKey: boolean;
  declare altKey: boolean;
  declare shiftKey: boolean;
  declare repeat: boolean;

  override Init(nativeEvent: KeyboardEvent): void {
    super.Init(nativeEvent);
    this.bubbles = nativeEvent.bubbles;
    this.cancelable = nativeEvent.cancelable;
    this.view = nativeEvent.view;
    this.charCode = nativeEvent.charCode;
    // The character wins over the key: a "+" becomes 107 from the number pad, from Shift with the
    // equals key, and in a keypress, whose own code would be 43. A "=" isn't in the map and keeps
    // the browser's code, 61 in Firefox or 187 elsewhere on an American keyboard.
    this.keyCode = CHARACTERS.get(nativeEvent.key) ?? nativeEvent.keyCode;
    this.location = nativeEvent.location;
    this.ctrlKey = nativeEvent.ctrlKey || nativeEvent.metaKey;
    this.altKey = nativeEvent.altKey;
    this.shiftKey = nativeEvent.shiftKey;
    this.repeat = nativeEvent.repeat;
  }

  static isPlus({ keyCode, shiftKey }: Key): boolean {
    // A typed "+" already has code 107 after Init and passes whatever Shift is. The second half
    // catches the shifted key when its code was not replaced.
    return keyCode === LumoKeyboardEvent.NUMPAD_PLUS || (keyCode === PLUS && shiftKey);
  }

  static isEquals({ keyCode, shiftKey }: Key): boolean {
    return keyCode === PLUS && !shiftKey;
  }

  static isMinus({ keyCode, shiftKey }: Key): boolean {
    return keyCode === LumoKeyboardEvent.NUMPAD_MINUS || (keyCode === MINUS && !shiftKey);
  }

  static isUnderscore({ keyCode, shiftKey }: Key): boolean {
    // The map has no underscore, so the key's own code remains, and Shift tells it from a minus.
    return keyCode === MINUS && shiftKey;
  }
}
