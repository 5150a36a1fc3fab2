/**
 * Writes a byte count in whole units of 1024: 1536 becomes `2 K`.
 */
const UNITS = ['B', 'K', 'M', 'G', 'T', 'P', 'E', 'Z', 'Y']

export function formatBytes(bytes: number): string {
  if (bytes <= 0) return '0 B'
  // The unit is chosen before rounding, so 1048575 reads `1024 K`.
  const unit = Math.min(Math.floor(Math.log2(bytes) / 10), UNITS.length - 1)
  return `${Math.round(bytes / 1024 ** unit)} ${UNITS[unit]}`
}
