/** How one option that takes a data provider becomes an option that the component understands. */
export interface DataProviderConfig {
  /** The slot of the template that makes a record from a row. */
  templateName?: string;
  /** The element in that template whose properties are the record. */
  templateElementName?: string;
  /** The option that gets the records. Each record has those of its children under the same name. */
  resultPath: string;
  /** Further template slots for the same data. */
  derivedTemplates?: readonly string[];
  /** The names that the component has for properties of a template's element, where they differ. */
  getAliasedPropertyNames?(elementName: string): Readonly<Record<string, string>>;
  /** The rows of a tree whose children come along. A getter follows the element's option. */
  readonly expandedKeySet?: { has(key: unknown): boolean } | null;
  /** Whether children that have come along once do so from then on, also when their row is closed. */
  keepsChildren?: boolean;
  /** How many levels below the first come along at most. */
  maxFetchDepth?: number;
}

/** By the name of the option. */
export type DataProviderConfigs = Readonly<Record<string, DataProviderConfig>>;
