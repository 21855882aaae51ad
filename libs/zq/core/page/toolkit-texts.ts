/*
 * Merely importing this registers the toolkit's texts, which Config then looks up by name.
 */
import rootTexts, { locales } from 'zqs/texts';
import { registerBundle } from './translation-bundles';

registerBundle('zqtranslations', { root: rootTexts, locales });
