/** What the offline layer uses of the document database. */
declare module 'pouchdb-browser' {
  export interface DocumentId {
    _id: string;
    _rev?: string;
    _deleted?: boolean;
  }

  export interface Failure {
    error: unknown;
    status: number;
  }

  export interface AttachedDocument {
    _attachments?: Record<string, { content_type: string; data?: Blob }>;
  }

  export type Stored<D> = D & AttachedDocument & { _id: string; _rev: string };

  export interface ListedRow<D> {
    id: string;
    /** Absent for a key without a document. */
    value?: { rev: string; deleted?: boolean };
    doc?: Stored<D>;
  }

  export default class Database<D = object> {
    /** Adds members to all databases. */
    static plugin(plugin: object): void;

    constructor(name: string, options?: object);
    /** This and "find" come with the plug-in for queries, which an application may register. */
    createIndex?: (request: { index: { fields: string[]; name: string } }) => Promise<unknown>;
    find?: (request: {
      selector: object;
      fields?: string[];
      limit: number;
    }) => Promise<{ docs: Stored<D>[] }>;
    get(id: string, options?: { attachments?: boolean; binary?: boolean }): Promise<Stored<D>>;
    allDocs(options?: { keys?: string[]; include_docs?: boolean }): Promise<{ rows: ListedRow<D>[] }>;
    bulkDocs(
      documents: ((D & AttachedDocument & DocumentId) | DocumentId)[],
    ): Promise<(DocumentId | Failure)[]>;
    close(): Promise<void>;
    destroy(): Promise<void>;
  }
}
