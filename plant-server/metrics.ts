/** What the plant measures and notes down, as the search finds it. */
export interface MetricDocument {
  /** The sensor or indicator. */
  id: string;
  /** The machine. */
  entityId: string;
  eventTime: number;
  /** Set for what lasts. */
  endTime?: number;
  type: 'SENSOR' | 'ANOMALY' | 'PREDICTION' | 'TREND_NELSON' | 'KPI' | 'STATE' | 'PRODUCT';
  numericValue?: number;
  booleanValue?: boolean;
  /** A machine's state, or the name of a product. */
  textValue?: string;
  lastKnown: boolean;
}
