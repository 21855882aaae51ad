/** Decodes a part of an address. One that somebody has mangled stays as it is. */
export function decodeText(text: string): string {
  try {
    return decodeURIComponent(text);
  } catch {
    return text;
  }
}

/** Joined links begin with two slashes, after which browsers read the name of a host. */
export function joinSlashes(path: string): string {
  return path.replace(/^\/+/, '/');
}

/** The pairs of a query, each as its name and its text as written; without "=" the text is absent. */
export function splitQuery(address: string): [string, string | undefined][] {
  const [withoutHash] = address.split('#');
  const query = withoutHash.includes('?') ? withoutHash.slice(withoutHash.indexOf('?') + 1) : '';
  return query
    .split('&')
    .map((pair): [string, string | undefined] => {
      const equals = pair.indexOf('=');
      return equals < 0 ? [pair, undefined] : [pair.slice(0, equals), pair.slice(equals + 1)];
    })
    .filter(([name]) => name !== '');
}

/** The query parameters of an address. The record has no prototype, since anybody can write an address. */
export function readQueryParameters(address: string): Record<string, string | undefined> {
  const parameters = Object.create(null);
  for (const [name, text] of splitQuery(address)) parameters[name] = text ? decodeText(text) : undefined;
  return parameters;
}

/** The name as it stands in an address, also where it is encoded already, as that of the root router is. */
export function encodeName(name: string): string {
  return encodeURIComponent(decodeText(name));
}

/** Writes a query with its leading "?"; without parameters it is empty. A blank becomes "%20". */
export function writeQuery(parameters: Record<string, string>): string {
  const pairs = Object.entries(parameters).map(
    ([name, value]) => `${encodeName(name)}=${encodeURIComponent(value)}`,
  );
  return pairs.length > 0 ? `?${pairs.join('&')}` : '';
}

/** Puts an encoded parameter in the place of the one with its name, else at the end; without a text it goes. */
export function replaceParameter(query: string, name: string, text: string | undefined): string {
  const pairs = splitQuery(query);
  const place = pairs.findIndex(([other]) => other === name);
  if (text !== undefined) pairs.splice(place < 0 ? pairs.length : place, place < 0 ? 0 : 1, [name, text]);
  else if (place >= 0) pairs.splice(place, 1);
  const written = pairs.map(([pairName, pairText]) =>
    pairText === undefined ? pairName : `${pairName}=${pairText}`,
  );
  return written.length > 0 ? `?${written.join('&')}` : '';
}
