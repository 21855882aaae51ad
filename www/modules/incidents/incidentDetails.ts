/*
 * Holds one incident in an observable and derives from it the facts, icon, name and affected
 * objects that the screen shows. Sending a comment, changing state or priority and rereading all
 * hand the server's answer to App.takeAnswer instead of setting the incident themselves. Within
 * this class it is replaced in #show, the callback given to App.followAnswers. The occurrence
 * count is fetched apart from the incident, once the bindings are applied.
 */
import ko from 'knockout';
import 'zqs/zqbutton';
import App from '../../app';
import '../../components/comments/comments';
import type { ChoiceEvent } from '../../components/details/choiceRow';
import '../../components/details/choiceRow';
import { toChoices } from '../../components/details/choices';
import { RecordDetails } from '../../components/details/recordDetails';
import type { Fact } from '../../components/details/recordFacts';
import '../../components/details/recordFacts';
import {
  type AffectedObject,
  type Comment,
  getAffectedObjects,
  INCIDENT_STATES,
  type Incident,
  isOlder,
  PRIORITIES,
} from '../../services/records';

export default class IncidentDetails extends RecordDetails {
  readonly stateValue = ko.observable('');
  readonly priorityValue = ko.observable('');
  readonly occurrenceCount = ko.observable<number>();
  readonly emptyField = '–';
  readonly #service = App.getService('incidents-rest');
  readonly #incident: ko.Observable<Incident>;

  /**
   * Field initialisers run before the constructor body assigns #incident, which #show reads, so
   * the callback must not be called before construction is over.
   */
  readonly #answers = App.followAnswers('incident', (incident) => this.#show(incident));

  constructor() {
    const incident = App.getCurrentObject('incident');
    if (!incident) throw new Error('The details need an incident');
    super(incident.id, incident.comments);
    this.#incident = ko.observable(incident);
  }

  /** As the server knows it: each of its answers replaces the whole. */
  get incident(): Incident {
    return this.#incident();
  }

  set incident(incident: Incident) {
    this.#incident(incident);
  }

  override get recordName(): string {
    return this.incident.summary || this.incident.id;
  }

  get affectedObjects(): AffectedObject[] {
    return getAffectedObjects(this.incident);
  }

  get rule(): string {
    return this.incident.rule;
  }

  get incidentIconCSS(): string {
    const { type } = this.incident;
    // A type of 'Alarm' gives 'icon-incidents icon-alarm'; without a type only the general class
    // remains.
    return `icon-incidents ${type ? `icon-${type.toLowerCase()}` : ''}`;
  }

  get facts(): Fact[] {
    const { createdBy, createdTime, lastModifiedBy, lastModifiedTime } = this.incident;
    return [
      { name: 'rule', text: this.rule },
      { name: 'occurrenceCount', text: `${this.occurrenceCount() ?? ''}` },
      { name: 'createdBy', text: createdBy },
      { name: 'createdTime', text: this.timeString(createdTime) },
      { name: 'lastModifiedBy', text: lastModifiedBy },
      { name: 'lastModifiedTime', text: this.timeString(lastModifiedTime) },
    ];
  }

  handleBindingsApplied(): Promise<void> {
    this.start();
    return this.getIncidentCount();
  }

  override dispose(): void {
    super.dispose();
    this.#answers.dispose();
  }

  getComments(): Comment[] {
    return this.incident.comments ?? [];
  }

  /**
   * A failure is only logged, so the promise still resolves and the count keeps its former value.
   */
  async getIncidentCount(): Promise<void> {
    try {
      this.occurrenceCount((await this.#service.getIncidentCount(this.incident.id)).count);
    } catch (error) {
      console.error(error);
    }
  }

  setState = (): void => {
    this.options(toChoices(INCIDENT_STATES));
    this.stateValue(this.findWord('state', this.incident.state));
    this.edit('state');
  };

  setPriority = (): void => {
    this.options(toChoices(PRIORITIES));
    this.priorityValue(this.findWord('priority', this.incident.priority));
    this.edit('priority');
  };

  changedState = ({ detail: { value } }: ChoiceEvent): void => {
    // An empty value changes nothing. The request is passed as a function, so nothing is sent
    // until choose calls it.
    if (value) this.choose('state', value, () => this.#update({ state: value }));
  };

  changedPriority = ({ detail: { value } }: ChoiceEvent): void => {
    if (value) this.choose('priority', value, () => this.#update({ priority: value }));
  };

  viewMachine = (affected: AffectedObject): void => {
    // Must come before the navigation: the machine screens look up this object's machineId and
    // fall back to the incident's first object.
    App.setCurrentObject('affectedObject', affected);
    App.goTo('machines');
  };

  protected override async sendComment(text: string): Promise<void> {
    App.takeAnswer('incident', await this.#service.updateIncidentComments(this.incident.id, { text }));
  }

  /**
   * When nothing is found, the shown incident stays and the caller gets undefined.
   */
  protected override async reread(): Promise<Incident | undefined> {
    const incident = await App.getService('incidents-es').findIncident(this.incident.id);
    if (incident) App.takeAnswer('incident', incident);
    return incident;
  }

  async #update(body: { state: string } | { priority: string }): Promise<void> {
    App.takeAnswer('incident', await this.#service.updateIncident(this.incident.id, body));
  }

  #show(incident: Incident): void {
    // Answers can arrive out of order or concern another incident; without this check a late one
    // would overwrite newer data.
    if (incident.id !== this.incident.id || isOlder(incident, this.incident)) return;
    this.incident = incident;
    // Comes after the incident is replaced, because getComments reads from it.
    this.comments(this.getComments());
  }
}
