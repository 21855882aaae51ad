/*
 * Sets up the shared record search for incidents, handing it the keys for its texts and a function
 * that reads one stretch of results by offset and size.
 */
import App from '../../app';
import { RecordSearch } from '../../components/lists/recordSearch';
import '../../components/incidentRow/incidentRow';

export default class IncidentSearch extends RecordSearch<'incident'> {
  readonly incidentSearchValue = this.searchValue;

  constructor() {
    super({
      name: 'incident',
      details: 'incidentDetails',
      row: 'incident-row',
      fieldLabel: 'incidentSearchInput',
      listLabel: 'incidentList',
      nothing: 'noIncidents',
      // The service is looked up at each read.
      read: (text, offset, size) => App.getService('incidents-es').findIncidents(text, offset, size),
      news: 'newIncidents',
    });
  }
}
