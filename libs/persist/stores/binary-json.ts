import { type Binary, type BinaryTraits, getTraits, isBinary, makeBlob } from './binaries';

/** The one member of the records that stand for binaries in JSON. */
const TAG = '$binary';

interface TaggedBinary extends BinaryTraits {
  base64: string;
}

/** An application's own record with a member of this name, in a form that can't be taken for a binary. */
interface TaggedRecord {
  members: [string, unknown][];
}

function toBase64(binary: Binary): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve((reader.result as string).replace(/^.*,/, ''));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(binary instanceof Blob ? binary : new Blob([binary]));
  });
}

function fromBase64(base64: string): Uint8Array<ArrayBuffer> {
  return Uint8Array.from(atob(base64), (character) => character.charCodeAt(0));
}

const hasTag = (value: unknown) => value != null && typeof value === 'object' && Object.hasOwn(value, TAG);

/** Writes a value as JSON, binaries as Base64: by itself JSON makes empty records of them. */
export async function toText(value: unknown): Promise<string | undefined> {
  const binaries = new Map<Binary, TaggedBinary | null>();
  let isPlain = true;
  const text = JSON.stringify(value, (_, member) => {
    if (isBinary(member)) binaries.set(member, null);
    isPlain &&= !isBinary(member) && !hasTag(member);
    return member;
  });
  if (isPlain) return text;
  for (const binary of binaries.keys()) {
    binaries.set(binary, { ...getTraits(binary), base64: await toBase64(binary) });
  }
  return JSON.stringify(value, (_, member) => {
    if (isBinary(member)) return { [TAG]: binaries.get(member) };
    return hasTag(member) ? { [TAG]: { members: Object.entries(member) } } : member;
  });
}

function restore(tagged: TaggedBinary | TaggedRecord): unknown {
  if ('members' in tagged) return Object.fromEntries(tagged.members);
  const bytes = fromBase64(tagged.base64);
  return tagged.kind === 'buffer' ? bytes.buffer : makeBlob(bytes, tagged);
}

export function fromText(text: string): unknown {
  // Reviving is many times slower than reading, and few values hold binaries.
  if (!text.includes(`"${TAG}"`)) return JSON.parse(text);
  return JSON.parse(text, (_, member) => (hasTag(member) ? restore(member[TAG]) : member));
}
