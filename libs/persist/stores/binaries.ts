/** What the bytes alone don't tell of a binary. */
export interface BinaryTraits {
  /** "buffer" for a plain byte buffer. */
  kind: 'buffer' | 'blob' | 'file';
  type?: string;
  name?: string;
  lastModified?: number;
}

export type Binary = Blob | ArrayBuffer;

export function isBinary(value: unknown): value is Binary {
  return value instanceof Blob || value instanceof ArrayBuffer;
}

export function getTraits(binary: Binary): BinaryTraits {
  if (binary instanceof ArrayBuffer) return { kind: 'buffer' };
  const { type } = binary;
  if (!(binary instanceof File)) return { kind: 'blob', type };
  return { kind: 'file', type, name: binary.name, lastModified: binary.lastModified };
}

/** Makes a blob or file again. Byte buffers come back as blobs. */
export function makeBlob(bytes: BlobPart, { kind, name = '', ...traits }: BinaryTraits): Blob {
  return kind === 'file' ? new File([bytes], name, traits) : new Blob([bytes], traits);
}
