import { dimToStr, type WireDimension } from '../objects/wires/props.ts'

/** A label while it is edited. */
export interface EditedDimension extends WireDimension {
  /** Model and specification only. What else was chosen is there again when the switch is off. */
  isUseSimpleWay: boolean
}

const keys = ['type', 'spec', 'wiringMode', 'polingR', 'layPos', 'wireMaterialKind'] as const

export const dimensionOf = (record: WireDimension): WireDimension =>
  Object.fromEntries(keys.map((key) => [key, record[key]])) as unknown as WireDimension

/** What the label says in the end. */
export function resultOf({ isUseSimpleWay, ...edited }: EditedDimension): WireDimension {
  const full = dimensionOf(edited)
  return isUseSimpleWay ? { ...full, layPos: '', polingR: '', wiringMode: '', wireMaterialKind: '1' } : full
}

/**
 * What one begins with. Of a simple label the record that was left last knows more, if it is that of this label and not
 * of another drawing's.
 */
export function openedDimension(given: WireDimension, kept: EditedDimension | undefined): EditedDimension {
  const isItsOwn = kept && dimToStr(resultOf(kept)) === dimToStr(given)
  return isItsOwn ? kept : { ...dimensionOf(given), isUseSimpleWay: false }
}

/** Without what is empty, so that two labels that read alike are one. */
const identityOf = (dimension: WireDimension): string =>
  keys
    .map((key) => dimension[key])
    .filter(Boolean)
    .join('-')

/** Labels that were used, the new one behind them. */
export function withDimension(history: readonly WireDimension[], dimension: WireDimension): WireDimension[] {
  const isKnown = history.some((one) => identityOf(one) === identityOf(dimension))
  return isKnown || !dimension.spec ? [...history] : [...history, dimensionOf(dimension)]
}

/** Weak current specifications begin with a number of cables: "4x0.5" is "1(4x0.5)". */
export const withCableNumber = (spec: string): string =>
  !spec.trim() || /^\d+\s*\(.+\)$/.test(spec.trim()) ? spec.trim() : `1(${spec.trim()})`
