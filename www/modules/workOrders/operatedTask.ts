import type { RoutingTask } from '../../services/records';

/** Whether a user works on a task. Others may see it in the list, but can't open it. */
export function isOperatedBy(userName: string, { operators }: RoutingTask): boolean {
  return operators?.includes(userName) ?? false;
}
