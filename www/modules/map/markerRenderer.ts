import type { BaseKPI, Cluster, ClusterFigures, Ring } from '../../services/KPIs/baseKPI';
import type { AssetType, Machine } from '../../services/records';
import { ElementIcon } from './elementIcon';
import { type Drawings, drawAsset, drawCluster, drawPin, drawPosition } from './markerDrawings';
import { getTruncatedText } from './svg';

/** The values of `ClusterFigures`, and the colour of the ring. */
type ClusterValues = [
  label: string,
  unit: string,
  text: string | null,
  label2: string | null,
  unit2: string | null,
  data: ClusterFigures['data'],
  ringColor: string,
];

const CLUSTER_MIDDLE = 40;
const ASSET_MIDDLE = 24;
/** The height at which the tip of a pin is. */
const TIP = 65;

/** Makes the icons of the map. */
class MarkerRenderer {
  /** The images of the asset types, by their names. */
  assetTypeImages: Record<string, string | undefined> = {};

  readonly render_cluster = drawCluster;
  readonly render_asset = drawAsset;
  readonly render_pin = drawPin;
  readonly render_position = drawPosition;

  readonly getTruncatedText = getTruncatedText;

  /** The icon of a cluster, as a KPI shows it or from its values. */
  createClusterMarker(...content: [kpi: BaseKPI, cluster: Cluster] | ClusterValues): ElementIcon {
    const element = content.length === 2 ? this.#renderKPI(...content) : this.#renderValues(...content);
    return new ElementIcon({ element, iconAnchor: [CLUSTER_MIDDLE, CLUSTER_MIDDLE] });
  }

  createAssetMarker(
    data: Ring['data'],
    ringColor: string,
    type: AssetType | null,
    name?: string,
  ): ElementIcon {
    const image = type ? this.assetTypeImages[type.name] : undefined;
    const element = this.render_asset({ data, ringColor, image, name });
    return new ElementIcon({ element, iconAnchor: [ASSET_MIDDLE, ASSET_MIDDLE] });
  }

  /** An asset with its title. */
  createMapMarker(kpi: BaseKPI, asset: Machine, title: string): ElementIcon {
    const { renderer, config } = kpi.getMapIcon(asset);
    return this.createSimpleMarker(renderer, { ...config, title });
  }

  createSimpleMarker<N extends keyof Drawings>(renderer: N, config: Drawings[N]): ElementIcon {
    const element = this.#render(renderer, config);
    return new ElementIcon({ element, iconAnchor: [element.width.baseVal.value / 2, TIP] });
  }

  #renderKPI(kpi: BaseKPI, cluster: Cluster): SVGSVGElement {
    const { renderer, config } = kpi.getClusterIcon(cluster);
    return this.#render(renderer, config);
  }

  #renderValues(...[label, unit, text, label2, unit2, data, ringColor]: ClusterValues): SVGSVGElement {
    return this.render_cluster({ label, unit, text, label2, unit2, data, ringColor });
  }

  #render<N extends keyof Drawings>(renderer: N, config: Drawings[N]): SVGSVGElement {
    // The name decides which of the functions it is, which the compiler can't follow.
    const draw = this[`render_${renderer}`] as (config: Drawings[N]) => SVGSVGElement;
    return draw(config);
  }
}

export const markerRenderer = new MarkerRenderer();
