import type { BaseComponent } from 'zqs/zqcomponentcore';
import type { PlainRecord } from 'zqs/zqcore-base';

/**
 * Announces what is about to happen. Listeners may refuse it at once, or hand over promises that decide later.
 * @param wait shows that there are any. What it gives ends that.
 * @returns whether nobody has refused it
 */
export async function askPage(
  component: BaseComponent,
  type: string,
  event: Event | null,
  detail: PlainRecord,
  wait?: () => () => void,
): Promise<boolean> {
  const promises: Promise<unknown>[] = [];
  const accept = (promise: Promise<unknown>) => promises.push(promise);
  if (!component._trigger(type, event, { ...detail, accept })) return false;
  const endWait = promises.length > 0 ? wait?.() : undefined;
  const answers = await Promise.allSettled(promises);
  endWait?.();
  return answers.every(({ status }) => status === 'fulfilled');
}
