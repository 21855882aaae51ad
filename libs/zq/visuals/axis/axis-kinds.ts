/** Brings in all kinds of axes. What asks for an axis by its options imports this. */
import './group-axis';
import './numeric-axis';
import './time-axis';

export { LumoAxisInfo } from './axis-info';
