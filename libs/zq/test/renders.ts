/**
 * A render may still be due from the test before when one begins that has made-up timers. Among those it would get lost,
 * and the virtual-DOM library would wait for it for good.
 */
import { options } from 'preact';

const { setTimeout } = window;
options.debounceRendering = (render) => setTimeout(render);
