import type { Incident } from '../records';
import { CommonRest } from './commonRest';

export class IncidentsREST extends CommonRest {
  /** How often the incident has occurred. */
  getIncidentCount(incidentId: string): Promise<{ count: number }> {
    return this.send('GET', ['incidents', incidentId, 'count']);
  }

  /** @param body only the member that changes */
  updateIncident(incidentId: string, body: { state: string } | { priority: string }): Promise<Incident> {
    return this.send('PATCH', ['incidents', incidentId], { body });
  }

  updateIncidentComments(incidentId: string, body: { text: string }): Promise<Incident> {
    return this.send('POST', ['incidents', incidentId, 'comments'], { body });
  }
}
