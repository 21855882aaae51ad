import css from './list.module.css';

/** The stripe beside the rows that are suggestions. Its height is in pixels. */
export function Sparkle({ sparkleHeight }: { sparkleHeight: number }) {
  if (sparkleHeight <= 0) return null;
  return (
    <div key="sparkle" role="presentation" class={css.sparkle}>
      <div class={css.sparkleStrip} style={{ height: `${sparkleHeight}px` }} />
    </div>
  );
}
