type Handler = (...args: unknown[]) => unknown;

function isHandler(name: string, value: unknown): value is Handler {
  return /^on[A-Z]/.test(name) && typeof value === 'function';
}

function merge(name: string, earlier: unknown, later: unknown): unknown {
  if (isHandler(name, earlier) && isHandler(name, later)) {
    return (...args: unknown[]) => {
      earlier(...args);
      later(...args);
    };
  }
  return later ?? earlier;
}

/** Puts records of props into one, in which all handlers still run. Of other props the last one counts. */
export function mergeProps<Props extends object>(...records: (Props | undefined)[]): Props {
  const merged: Record<string, unknown> = {};
  for (const record of records) {
    for (const [name, value] of Object.entries(record ?? {})) merged[name] = merge(name, merged[name], value);
  }
  return merged as Props;
}
