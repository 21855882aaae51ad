import ko from 'knockout';
import type { Query } from './elasticsearch/baseEs';
import { MachineES } from './elasticsearch/machineES';
import type { BaseKPI } from './KPIs/baseKPI';
import { kpiService } from './KPIs/kpiService';
import type { Machine } from './records';

interface Corner {
  lat: number;
  lon: number;
}

/** A part of the map, in degrees. */
export interface Viewport {
  top_left: Corner;
  bottom_right: Corner;
}

/** Finds the assets to show on the map, and holds what they are looked at by. */
class AssetsService {
  readonly #search = new MachineES();
  readonly primaryKPI = ko.observable<BaseKPI | null>(kpiService.all[0]);
  /** Only assets within it are searched for; all without it. */
  readonly viewport = ko.observable<Viewport | null>(null);
  /** Further conditions that the assets must meet. */
  readonly queryFilter = ko.observable<Query | null>(null);
  readonly locationFilter = ko.observable<Query | null>(null);

  /** Counts the searches: an earlier one may be answered later. */
  #latest = 0;

  /** Also reads what the indicators go by. When it fails, nothing has changed. */
  async findAssets(): Promise<Machine[]> {
    const number = ++this.#latest;
    const viewport = this.viewport.peek();
    const conditions = [
      this.queryFilter.peek(),
      this.locationFilter.peek(),
      viewport && { geo_bounding_box: { geoLocation: viewport } },
    ];
    const [assets, missing] = await Promise.all([
      this.#search.findMachines(conditions.filter((condition) => condition !== null)),
      kpiService.load(),
    ]);
    // Markers are drawn anew with each change.
    const hasChanged = missing.length + kpiService.missing.peek().length > 0;
    if (hasChanged && number === this.#latest) kpiService.missing(missing);
    return assets;
  }
}

export const assetsService = new AssetsService();
