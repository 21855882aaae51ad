import { useEffect, useState } from 'preact/hooks';

export interface LiveRegionProps {
  /** The text that screen readers tell. */
  children?: string;
  /** "assertive" interrupts what is being read. Default: "polite". */
  type?: 'polite' | 'assertive';
  atomic?: 'true' | 'false';
  /** Milliseconds that the text has to stay unchanged first. Default: 100. */
  timeout?: number;
}

/** Tells screen readers a text that nobody sees. */
export function LiveRegion({
  children = '',
  type = 'polite',
  atomic = 'false',
  timeout = 100,
}: LiveRegionProps) {
  return (
    <span class="zq-helper-hidden-accessible" aria-live={type} aria-atomic={atomic}>
      {useLiveText(children, timeout)}
    </span>
  );
}

/** Nothing at first, since a region is only heard when its text changes. */
export function useLiveText(text: string, timeout: number): string {
  const [shownText, setShownText] = useState('');
  useEffect(() => {
    const timer = setTimeout(() => setShownText(text), timeout);
    return () => clearTimeout(timer);
  }, [text, timeout]);
  return shownText;
}
