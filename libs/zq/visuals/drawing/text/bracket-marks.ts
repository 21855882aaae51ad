/** What has a direction of its own: letters and Arabic digits. */
const DIRECTED = /[\p{L}\u0660-\u0669]/gu;
const RIGHT_TO_LEFT = /[\p{Script=Arabic}\p{Script=Hebrew}\u0660-\u0669]/u;

const BRACKETS = /[([][^()[\]]*[)\]]/g;
const [LEFT_TO_RIGHT_MARK, RIGHT_TO_LEFT_MARK] = ['\u200e', '\u200f'];

/**
 * Has both brackets of a pair go the same way, by marks that nobody sees. Safari takes each for itself in drawings:
 * where people read from right to left, it would begin "Pressure (bar)" with the last one.
 */
export function markBrackets(text: string, isRtl: boolean): string {
  const getLetters = (part: string): string[] => part.match(DIRECTED) ?? [];
  const isAgainst = (letter: string) => RIGHT_TO_LEFT.test(letter) !== isRtl;
  if (!getLetters(text).some(isAgainst)) return text;
  return text.replace(BRACKETS, (pair, start: number) => {
    const before = getLetters(text.slice(0, start)).slice(-1);
    const goesAgainst = before.some(isAgainst) && getLetters(pair).every(isAgainst);
    const mark = goesAgainst === isRtl ? LEFT_TO_RIGHT_MARK : RIGHT_TO_LEFT_MARK;
    return mark + pair + mark;
  });
}
