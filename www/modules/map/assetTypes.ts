import App from '../../app';
import config from '../../config';
import type { AssetType } from '../../services/records';
import { AssetTypesREST } from '../../services/rest/assetTypesRest';
import { markerRenderer } from './markerRenderer';

/** Loads the types of assets, and hands their images to the markers. */
export async function loadAssetTypes(): Promise<AssetType[]> {
  const { items } = await new AssetTypesREST().getAssetTypes();
  markerRenderer.assetTypeImages = Object.fromEntries(await Promise.all(items.map(loadImage)));
  return items;
}

/** A type whose image is missing is shown without one. */
async function loadImage({ name, image }: AssetType): Promise<[name: string, address?: string]> {
  try {
    return [name, await App.images.getImage(config.IMAGES_URL + image)];
  } catch {
    return [name, undefined];
  }
}
