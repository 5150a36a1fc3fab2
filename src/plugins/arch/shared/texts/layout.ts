import { aboveZero } from '#database/entities/base/propertyRows.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import { mirroring } from '#database/entities/base/motions.ts'
import type { DbBaseText } from '#database/entities/text/baseText.ts'
import { isWide } from '#database/entities/text/characters.ts'
import type { Alignment, TextRun } from '#database/entities/text/delta.ts'
import { runsBetweenTags, taggedText } from '#database/entities/text/specialSymbols.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, sub, transform } from '#geometry/base/vec.ts'
import { westernFactors } from '../archSettings.ts'

/** How texts of architecture look: their size is that on paper, and western letters have a size of their own. */

/** No interface, so that it fits into any record of an entity. */
export type ArchTextProps = {
  content: string
  /** Height on paper. In the drawing it is as many times larger as the output scale says. */
  fontSize: number
  drawingRatio: number
  textStyleId?: string
  alignment?: Exclude<Alignment, 'distribute'>
  /** 1 above the position, 2 on its level, 3 below it. */
  verticalMode?: number
  /** By the text style without one. */
  widthFactor?: number
  /** For texts whose entity has no colour of its own. */
  color?: string
  /** Inside the text's own frame, so always the origin, unturned. */
  position?: Point
  rotate?: number
  /** In place of those of the text style. */
  westernWidthFactor?: number
  westernHeightFactor?: number
  fontFamily?: string
  fileName?: string
  bigFontFileName?: string
  backwards?: boolean
  upsideDown?: boolean
  /** In the content of a symbol: the parameter that it shows. */
  writing?: string
}

interface Overrides {
  width?: number
  lineSpacingFactor?: number
}

/** Chinese characters apart from everything else. */
function pieces(content: string): { text: string; isWestern: boolean }[] {
  const found: { text: string; isWestern: boolean }[] = []
  for (const character of content) {
    const last = found.at(-1)
    const isWestern = !isWide(character)
    if (last?.isWestern === isWestern) last.text += character
    else found.push({ text: character, isWestern })
  }
  return found
}

function runsOf(drawing: DbDrawing, props: ArchTextProps, size: number): TextRun[] {
  const { content = '' } = props
  const style = westernFactors(drawing, props.textStyleId)
  const {
    westernWidthFactor: width = style.westernWidthFactor,
    westernHeightFactor: height = style.westernHeightFactor,
  } = props
  const tagged = runsBetweenTags({ insert: content })
  const runs = tagged.length ? tagged : [{ insert: content }]
  if (width === 1 && height === 1) return runs
  if (runs.every(({ insert }) => pieces(insert).every(({ isWestern }) => !isWestern))) return runs
  // Each run says its size, so that no other text that takes them over changes one of them.
  return runs.flatMap(({ insert, attributes }) =>
    // What stands in a circle is one sign.
    (attributes?.circle ? [{ text: insert, isWestern: false }] : pieces(insert)).map(({ text, isWestern }) => ({
      insert: text,
      attributes: {
        ...attributes,
        ...(isWestern ? { fontSize: size * height, widthFactor: width } : { fontSize: size }),
      },
    })),
  )
}

/** How far letters of the last line reach below the others. Texts beside each other stand on one line all the same. */
export const hangOf = (text: DbBaseText): number => -(text.getTextLayout().at(-1)?.overstepBaselineDistance ?? 0)

/** What is written, with the tags of raised, lowered, underlined and circled letters. */
export const writtenText = taggedText

export const GeoArchText = {
  /** 0 counts as a factor. */
  getWidthFactor(drawing: DbDrawing, { widthFactor, textStyleId }: Partial<ArchTextProps>): number {
    const style = drawing.textStyles.find(({ selId }) => selId === textStyleId)
    const current = drawing.textStyles.find(({ attrs }) => attrs.current)
    return widthFactor ?? style?.attrs.widthFactor ?? current?.attrs.widthFactor ?? 1
  },

  /** The text as the records that the object's block is made of. */
  getTextAttrsAfterArchTextStyle(
    drawing: DbDrawing,
    props: ArchTextProps,
    { width, lineSpacingFactor }: Overrides = {},
    { alignment }: { alignment?: ArchTextProps['alignment'] } = props,
  ): TemplateRecord[] {
    const { textStyleId, verticalMode, fileName, bigFontFileName, fontFamily = fileName, color } = props
    const size = props.fontSize * props.drawingRatio
    const given = {
      textStyleId,
      alignment,
      verticalMode,
      width,
      lineSpacingFactor,
      widthFactor: props.widthFactor,
      backwards: props.backwards,
      upsideDown: props.upsideDown,
      // Fonts count only without a style.
      ...(fontFamily && { textStyleId: undefined, fontFamily, bigFontFileName }),
    }
    return [
      {
        typeName: ObjectNameEnum.MultiText,
        delta: JSON.stringify(runsOf(drawing, props, size)),
        fontSize: size,
        position: { x: 0, y: 0 },
        rotate: 0,
        color: color ?? 'ByBlock',
        ...Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined)),
      },
    ]
  },

  /** Where a text goes when its place is mirrored and its writing isn't. */
  getMirrorPosition(text: DbBaseText, p1: Point, p2: Point): Point {
    const { middleMiddle } = text.getTextAreaAroundPoints()
    return add(transform(middleMiddle, mirroring(p1, p2)), sub(text.attrs.position, middleMiddle))
  },

  getProperty(): PropertyGroup[] {
    return [
      {
        groupIntlId: 'noun.routine',
        items: [
          { name: 'color', intlId: 'word.color', kind: 'color' },
          { name: 'layerId', intlId: 'noun.layer', kind: 'layer', intlParams: { upper: true }, reload: true },
          { name: 'lineType', intlId: 'noun.lineType', kind: 'line-type' },
          { name: 'lineTypeScale', intlId: 'noun.lineTypeScale', kind: 'number' },
          { name: 'lineWeight', intlId: 'noun.lineWeight', kind: 'line-weight' },
          { name: 'opacity', intlId: 'noun.opacity', kind: 'string' },
          { name: 'drawingRatio', intlId: 'arch.noun.outputScale', kind: 'number', ...aboveZero },
          { name: 'drawingRotate', intlId: 'arch.noun.layoutCorner', kind: 'number' },
        ],
      },
    ]
  },
} as const
