/*
 * Counts an incident's occurrences and changes it, under the default prefix. Both writes reject
 * unless the answer bears the same id.
 */
import type { Incident } from '../records';
import { CommonRest, expectRecord } from './commonRest';

export class IncidentsREST extends CommonRest {
  /** How often the incident has occurred. */
  getIncidentCount(incidentId: string): Promise<{ count: number }> {
    return this.send('GET', ['incidents', incidentId, 'count']);
  }

  /** @param body only the member that changes */
  updateIncident(incidentId: string, body: { state: string } | { priority: string }): Promise<Incident> {
    // Changes of one incident queue by address: a priority sent right after a state waits until
    // that has succeeded or failed.
    const answer = this.send<Incident>('PATCH', ['incidents', incidentId], { body });
    return expectRecord(answer, ({ id }) => id === incidentId);
  }

  updateIncidentComments(incidentId: string, body: { text: string }): Promise<Incident> {
    // A POST goes out at once, without waiting for pending changes.
    const answer = this.send<Incident>('POST', ['incidents', incidentId, 'comments'], { body });
    return expectRecord(answer, ({ id }) => id === incidentId);
  }
}
