import { services } from 'zqs/zqservices';

/** Whether a field in some content shows what people have entered, and is to keep that. */
export function holdsEntry(content: Element): boolean {
  return [...content.querySelectorAll('*')].some((element) => services.keepsEntry?.(element));
}
