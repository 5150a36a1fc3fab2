import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { DbUDO, MSR_STYLE } from '#database/core/tables/udo.ts'

export interface RoughnessStyleProps {
  styles: { textStyleId?: string; leaderStyleId?: string }
  /** A `fontSize` of 0 leaves the height to the text style. */
  text: { fontSize: number; color: string; lineWeight: number }
  /** `dimension` is that of the whole symbol. */
  scale: { dimension: number }
  /** Of the lines. */
  symbol: { lineType: string; lineWeight?: number; color: string }
}
export type RoughnessOverrides = { [K in keyof RoughnessStyleProps]?: Partial<RoughnessStyleProps[K]> }

/** What neither a symbol nor its style says. */
export const deafultStyle: Readonly<{ name: string; isCurrent: boolean; properties: RoughnessStyleProps }> = {
  name: 'Standard',
  isCurrent: true,
  properties: {
    styles: {},
    text: { fontSize: 3.5, color: DEFAULT_COLOR.byLayer, lineWeight: -1 },
    scale: { dimension: 1 },
    symbol: { lineType: 'Continuous', color: DEFAULT_COLOR.byLayer },
  },
}

/** The named look of roughness symbols. */
export class DbMSRStyle extends DbUDO {
  static override readonly typeName: string = MSR_STYLE
  static override readonly refs: readonly RefPath[] = [
    { path: 'properties.styles.textStyleId', type: RefIdType.TextStyle },
    { path: 'properties.styles.leaderStyleId', type: RefIdType.MLeaderStyle },
  ]

  override get properties(): RoughnessOverrides {
    return super.properties
  }
}

/** Heights of texts, each with the measure `d` of its strokes. */
export const MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS = [2.5, 3.5, 5, 7, 10, 14, 20].map((h) => ({ h, d: h / 10 }))
export type SizeRow = (typeof MECH_SURFACE_ROUGHNESS_SIZE_MATRIXS)[number]
