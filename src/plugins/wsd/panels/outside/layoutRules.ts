import { hydrantSizes } from './hydrantFields.ts'

interface Named {
  id: string
  description?: string
}

/** The well that was chosen last, in whichever drawing. */
export const defaultlayoutWellData: { symbolId?: string } = {}

/** A plain round manhole; libraries that name none have the usual one at this place. */
const USUAL_WELL = { description: '圆形检查井', index: 11 }

/** The symbol with which the panel of wells opens. */
export const firstWell = (symbols: readonly Named[], symbolId?: string): string | undefined =>
  (
    symbols.find(({ id }) => id === symbolId) ??
    symbols.find(({ description }) => description === USUAL_WELL.description) ??
    symbols[USUAL_WELL.index]
  )?.id

interface Cabinet {
  size: string
  width: number
  height: number
}

/** A cabinet of a usual size has its width and depth; one of another width or depth has no usual size. */
export function changeCabinet<T extends Partial<Cabinet>>(changes: T): T {
  const size = hydrantSizes.find((one) => one.size === changes.size)
  if (size) return { ...changes, ...size }
  return 'width' in changes || 'height' in changes ? { ...changes, size: '' } : changes
}
