const files = import.meta.glob('./basemaps/*.json');

/**
 * The toolkit's own maps, by the ids under which their layers load, such as "zqthematicmap-usa-counties".
 * `npm run basemaps` writes them.
 */
export default Object.fromEntries(
  Object.entries(files).map(([path, load]) => [path.slice('./basemaps/'.length, -'.json'.length), load]),
);
