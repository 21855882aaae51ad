/*
 * Translates between drawn parts and the ids by which tests find them, in both directions. Both
 * ways use the client id of the data layer, the kind of item and the item's own index, so they
 * have to agree on this format.
 */
import { Automation, type Displayable } from 'zqs/zqlumo-toolkit';
import type { LumoMapDataLayer } from '../layers/data-layer';
import type { ThematicMap } from '../thematic-map';
import { LumoMapObjPeer } from './map-object';

type Kind = 'area' | 'marker' | 'link';

function getObjects(dataLayer: LumoMapDataLayer, kind: Kind): readonly LumoMapObjPeer[] {
  if (kind === 'area') return dataLayer.getAreaObjs();
  return kind === 'marker' ? dataLayer.getMarkerObjs() : dataLayer.getLinkObjs();
}

/** Names the parts of the map for tests: "adl1:area[2]" is the third of the areas that the application has given. */
export class LumoThematicMapAutomation extends Automation<ThematicMap> {
  override GetSubIdForDomElement(displayable: Displayable): string | null {
    const object = this._component.getEventManager()?.GetLogicalObject(displayable);
    if (!(object instanceof LumoMapObjPeer)) return null;
    const dataLayer = object.getDataLayer();
    const kinds: Kind[] = ['area', 'marker', 'link'];
    // The kind is found by looking for the object in the lists of its data layer; if it is in
    // none, there is no id.
    const kind = kinds.find((candidate) => getObjects(dataLayer, candidate).includes(object));
    return kind ? `${dataLayer.getClientId()}:${kind}[${object.index}]` : null;
  }

  override getDomElementForSubId(subId: string): Element | null {
    // The layer id may contain colons itself: 'a:b:marker[0]' gives 'a:b', 'marker' and '0'. Other
    // ids go to the inherited method.
    const [, layerId, kind, index] = /^(.*):(area|marker|link)\[(\d+)\]$/.exec(subId) ?? [];
    if (!kind) return super.getDomElementForSubId(subId);
    const { dataLayers } = this._component.getLayers();
    const dataLayer = dataLayers.find((layer) => layer.getClientId() === layerId);
    const objects = dataLayer ? getObjects(dataLayer, kind as Kind) : [];
    // Compares the item's own index, not its place in this list.
    const object = objects.find((candidate) => candidate.index === Number(index));
    return object?.getTargetElem() ?? null;
  }
}
