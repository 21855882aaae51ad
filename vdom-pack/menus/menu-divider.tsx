import { Divider } from '../layout/primitives';
import css from './menu.module.css';

/** A line between groups of items. */
export function MenuDivider() {
  return (
    <div class={css.divider}>
      <Divider />
    </div>
  );
}
