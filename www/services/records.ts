/**
 * The records of the monitoring server, as they travel, and the words that it takes. Times are milliseconds since the
 * epoch.
 */

export const INCIDENT_STATES = ['NEW', 'OPEN', 'IN_PROGRESS', 'RESOLVED', 'CLOSED'] as const;
export const PRIORITIES = ['LOW', 'MEDIUM', 'HIGH', 'CRITICAL'] as const;
export const TASK_STATES = ['NOT_STARTED', 'IN_PROGRESS', 'ON_HOLD', 'COMPLETED'] as const;

export interface User {
  userName: string;
  userRoles: string[];
}

export interface IotApplication {
  id: string;
  name: string;
}

export interface Organization {
  id: string;
  name: string;
}

export interface Comment {
  text: string;
  createdBy: string;
  createdTime: number;
}

export interface AffectedObject {
  /** That of the machine, or of the factory when no machine is named. */
  id: string;
  factoryId?: string;
  machineId?: string;
}

export interface Incident {
  id: string;
  summary: string;
  type: string;
  state: string;
  priority: string;
  rule: string;
  incidentTime: number;
  tags?: string[];
  contextInformation: { affectedObjects: AffectedObject[] };
  /** Newest first. */
  comments: Comment[];
  createdBy: string;
  createdTime: number;
  lastModifiedBy: string;
  lastModifiedTime: number;
}

/** Whether a record tells how things stood before another one. Answers may overtake each other. */
export function isOlder(
  record: { lastModifiedTime?: number },
  other: { lastModifiedTime?: number },
): boolean {
  return (record.lastModifiedTime ?? 0) < (other.lastModifiedTime ?? 0);
}

/** What an incident concerns. Servers may leave out lists that would be empty. */
export function getAffectedObjects({ contextInformation }: Incident): AffectedObject[] {
  return contextInformation?.affectedObjects ?? [];
}

export interface Machine {
  id: string;
  name: string;
  displayName?: string;
  description: string;
  /** The id of the factory that it stands in. */
  factory: string;
  state: string;
  /** The name of its machine type. */
  type: string;
  typeId: string;
  registeredBy: string;
  registrationTime: number;
  lastModifiedBy: string;
  lastModifiedTime: number;
  /** In degrees: a record, or a text of the latitude, a comma and the longitude. */
  geoLocation?: { lat: number; lon: number } | string;
  floorLocation?: FloorLocation;
}

/** What people call a machine. */
export function getMachineName({ name, displayName }: Machine): string {
  return displayName || name;
}

/** A type of machines. */
export interface AssetType {
  id: string;
  /** The `type` of its machines. */
  name: string;
  /** Address of the image, relative to the server's. */
  image: string;
}

/**
 * A place on a floor plan. It counts from the top left corner of the plan's image, so that it holds when the plans are
 * laid out anew.
 */
export interface FloorLocation {
  /** The floor plan's name. */
  name: string;
  /** Downwards, in units of the image. */
  lat: number;
  /** To the right. */
  lng: number;
  /** The plan's cell at the time the place was taken. */
  row: number;
  col: number;
}

export interface FloorPlan {
  name: string;
  /** The cell in the grid in which the factory's floor plans are laid out. */
  row: number;
  col: number;
  width: number;
  height: number;
  /** Address of the image, relative to the server's. */
  image: string;
}

export interface Factory {
  id: string;
  name: string;
  floorPlans: FloorPlan[];
}

export interface DataSetAttribute {
  layoutType: string;
  name: string;
  /** The id of the metric that holds the attribute's values. */
  referenceId: string;
}

export interface RoutingTask {
  id: string;
  /** The identifier by which requests name the task. */
  task: string;
  taskName: string;
  state: string;
  /** The names of the users who work on it. */
  operators?: string[];
  /** Newest first. */
  comments: Comment[];
}

export interface WorkOrder {
  id: string;
  name: string;
  status: string;
  lastModifiedTime: number;
  routingTasks: RoutingTask[];
}

export interface ProductionPlan {
  id: string;
  startTime: number;
  endTime: number;
  product: string;
  factory: string;
  routingTask: string;
  operator: string;
  workOrderNumber: string;
  expectedQuantity: number;
  actualQuantity: number;
  rejectQuantity: number;
  scrapQuantity: number;
}

export interface ItemList<T> {
  items: T[];
}
