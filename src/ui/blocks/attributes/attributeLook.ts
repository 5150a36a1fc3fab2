import { toDegree, toRadian } from '#common/numbers/angles.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import { alignmentOptionOf, alignmentOptions } from '#database/entities/text/alignments.ts'

/** How the text of an attribute looks, as people say it. */
export interface AttributeLook {
  fontSize: number
  textStyleId: string
  /** One of `alignmentOptions`. */
  alignment: string
  /** Degrees. */
  direction: number
  /** Degrees. */
  oblique: number
  widthFactor: number
  backwards: boolean
  upsideDown: boolean
  isVisible: boolean
}

const rounded = (value: number) => Math.round(value * 1e6) / 1e6

export const lookOf = (record: ObjectAttrs): AttributeLook => ({
  // Old blocks write "5mm".
  fontSize: Number.parseFloat(String(record.fontSize)) || 8,
  textStyleId: record.textStyleId ?? '',
  alignment: alignmentOptionOf(record.alignment, record.verticalMode)?.value ?? 'middleMiddle',
  direction: Number(record.direction) || 0,
  oblique: rounded(toDegree(Number(record.oblique) || 0)),
  widthFactor: Number(record.widthFactor) || 1,
  backwards: Boolean(record.backwards),
  upsideDown: Boolean(record.upsideDown),
  isVisible: record.isVisible !== false,
})

/** The record with what was changed; everything else stays as it was written. */
export function withLook(record: ObjectAttrs, { alignment, oblique, ...changes }: Partial<AttributeLook>): ObjectAttrs {
  const place = alignmentOptions.find(({ value }) => value === alignment)
  return {
    ...record,
    ...changes,
    ...(place && { alignment: place.alignment, verticalMode: place.verticalMode }),
    ...(oblique !== undefined && { oblique: toRadian(oblique) }),
  }
}
