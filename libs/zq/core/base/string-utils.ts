export class StringUtils {
  static isString(value: unknown): value is string {
    return typeof value === 'string' || value instanceof String;
  }

  static isEmptyOrUndefined(value: string | null | undefined): boolean {
    return value == null || value.length === 0;
  }

  static isEmpty(value: string): boolean {
    return value.length === 0;
  }

  static trim(value: string): string {
    return value.trim();
  }

  /** A signed 32-bit hash of the text, the same on every platform. */
  static hashCode(text: string): number {
    let hash = 0;
    for (let i = 0; i < text.length; i++) {
      hash = (Math.imul(hash, 31) + text.charCodeAt(i)) | 0;
    }
    return hash;
  }
}
