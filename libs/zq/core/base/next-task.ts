const queue: (() => void)[] = [];
const channel = new MessageChannel();
channel.port1.onmessage = () => queue.shift()?.();

/** Runs the callback on a later task of the event loop, after every promise callback that is queued by then. */
export function onNextTask(callback: () => void): void {
  queue.push(callback);
  channel.port2.postMessage(null);
}
