/** Orders by the code units of a text. What is equal keeps its order. */
export function byText<T>(getText: (item: T) => string): (a: T, b: T) => number {
  return (a, b) => {
    const [first, second] = [getText(a), getText(b)];
    return first < second ? -1 : Number(first > second);
  };
}

export function withoutQuotes(text: string): string {
  return text.replaceAll('"', '');
}
