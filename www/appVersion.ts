/**
 * Supplies one fixed version string as default export; importers name it themselves.
 */
export default '23.3.1';
