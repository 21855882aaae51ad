/** A version as a number of ten bits for each part, so that versions compare as numbers do. */
export function convertSemverToInt32(version: string): number {
  const parts = version.split('.');
  if (parts.length !== 3) throw new Error(`Received invalid version string: ${version}`);
  const [major, minor, patch] = parts.map((part) => {
    const number = Number(part) || 0;
    if (number >= 1024) throw new Error(`Version string invalid, ${part} is too large`);
    return number;
  });
  return (major << 20) | (minor << 10) | patch;
}
