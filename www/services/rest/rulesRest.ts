/*
 * Takes everything, the constructor included, from CommonRest and adds nothing.
 */
import { CommonRest } from './commonRest';

export class RulesREST extends CommonRest {}
