/*
 * Makes the imported jQuery global as `jQuery`, not as `$`; code that reads it there must run
 * later.
 */
import $ from 'jquery';

(globalThis as { jQuery?: typeof $ }).jQuery = $;
