/*
 * A client with the default prefix and no requests of its own.
 */
import { CommonRest } from './commonRest';

export class MetricsREST extends CommonRest {}
