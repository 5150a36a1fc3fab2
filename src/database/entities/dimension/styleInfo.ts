import { isNullOrEmptyObj, objectReplaceForRead } from '#common/objects.ts'
import { DbObject } from '#database/core/objects/object.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import type { DbFontStore } from '../text/fontStore.ts'
import { arrowNames } from './arrowModels.ts'
import {
  type AlternateUnitGroup,
  type ArrowGroup,
  type FitGroup,
  type LineGroup,
  type PrimaryUnitGroup,
  type StyleGroups,
  type StyleOverrides,
  styleDefaults,
  type TextGroup,
  ToleranceMethod,
  type ToleranceGroup,
  UnitFormat,
} from './style.ts'

export interface StyleInfoAttrs extends ObjectAttrs, StyleOverrides {}

const precisions = (format: string, last: number) =>
  Array.from({ length: last + 1 }, (_, i) => `noun.dimensionStyleManager.precision.${format}${i}`)

/** A dimension style as it applies to one dimension. What is read is never changed in place. */
export class DbDimensionStyleInfo extends DbObject<StyleInfoAttrs> {
  static override readonly typeName: string = 'dimensionStyleInfo'

  override replaceAttrs(next: StyleInfoAttrs, skipNotifyChanged?: boolean): void {
    super.replaceAttrs(next, skipNotifyChanged)
    this.clearCaches()
  }

  private group<K extends keyof StyleGroups>(name: K, make: () => StyleGroups[K]): StyleGroups[K] {
    return this.getCache<StyleGroups[K]>(name) ?? (this.setCache(name, make()) as StyleGroups[K])
  }
  /** A record that lacks a field has the usual one. */
  private completed<K extends keyof StyleGroups>(name: K): StyleGroups[K] {
    return this.group(name, () => objectReplaceForRead(styleDefaults[name], this.attrs[name]))
  }

  static getLineDefault(): LineGroup {
    return styleDefaults.line
  }
  /** What is current is another matter in every window: stored dimensions must not look at it. */
  getTextDefault(): TextGroup {
    return { ...styleDefaults.text, textStyleId: this._drawing?.getStandardTextStyleId() }
  }

  /** Older styles only say how long extension lines are, and not whether they all are as long. */
  getLine(): LineGroup {
    return this.group('line', () => {
      const line = objectReplaceForRead(styleDefaults.line, this.attrs.line)
      const { extendLine } = line
      const fixedLengthDimLine = this.attrs.line?.extendLine?.fixedLengthDimLine ?? extendLine.fixLength >= 0
      return { ...line, extendLine: { ...extendLine, fixedLengthDimLine } }
    })
  }
  getArrow(): ArrowGroup {
    return this.completed('arrow')
  }
  getText(): TextGroup {
    return this.group('text', () => objectReplaceForRead(this.getTextDefault(), this.attrs.text))
  }
  getFit(): FitGroup {
    return this.completed('fit')
  }
  /** As it is stored: old records have no angular part. */
  getPrimaryUnit(): PrimaryUnitGroup {
    return (this.attrs.primaryUnit ?? styleDefaults.primaryUnit) as PrimaryUnitGroup
  }
  getAlternateUnit(): AlternateUnitGroup {
    return this.completed('alternateUnit')
  }
  getTolerance(): ToleranceGroup {
    return this.completed('tolerance')
  }

  getGroups(): StyleGroups {
    return {
      line: this.getLine(),
      arrow: this.getArrow(),
      text: this.getText(),
      fit: this.getFit(),
      primaryUnit: this.getPrimaryUnit(),
      alternateUnit: this.getAlternateUnit(),
      tolerance: this.getTolerance(),
    }
  }

  /** Lays what a dimension sets itself over the style. */
  replace(infoAttrs?: StyleOverrides | null, tempAttrs?: StyleOverrides | null): this {
    if (isNullOrEmptyObj(infoAttrs) && isNullOrEmptyObj(tempAttrs)) return this
    // Units are read as they are stored, so what is laid over them needs the rest of them.
    const base: StyleInfoAttrs = { primaryUnit: styleDefaults.primaryUnit, ...this.attrs }
    this.replaceAttrs(objectReplaceForRead(objectReplaceForRead(base, infoAttrs), tempAttrs), true)
    return this
  }

  /** The letters that a dimension was drawn with hold where neither it nor its style names any. */
  withLetters(textStyleId: string | undefined): this {
    return textStyleId && !this.attrs.text?.textStyleId ? this.replace({ text: { textStyleId } }) : this
  }

  /** For a drawing ratio: the sizes grow, the gap between text and line stays. */
  scale(factor: number): void {
    const [text, arrow, line] = [this.getText(), this.getArrow(), this.getLine()]
    const { extendLine } = line
    this.updateAttrs((draft) => {
      draft.text = { ...text, height: text.height * factor }
      draft.arrow = { ...arrow, size: arrow.size * factor }
      draft.line = {
        ...line,
        extendLine: {
          ...extendLine,
          beyondLength: extendLine.beyondLength * factor,
          originOffset: extendLine.originOffset * factor,
        },
      }
    })
  }

  /** What the style dialog offers. */
  getOptionMap() {
    const fonts = this._drawing?.fontStore as DbFontStore | undefined
    return {
      accuracyListDecimal: precisions('decimal', 8),
      accuracyListScientific: precisions('scientific', 8),
      accuracyListEngineering: precisions('engineering', 8),
      arrowStyleList: arrowNames,
      verticalList: ['top', 'middle', 'bottom', 'external'],
      levelList: ['middle', 'first', 'second'],
      viewingDirectionList: ['leftToRight', 'rightToLeft'],
      fontFamilyList: fonts?.getSystemFontList() ?? [],
      unitFormatList: Object.values(UnitFormat),
      toleranceModeList: Object.values(ToleranceMethod),
      toleranceVerticalList: ['bottom', 'middle', 'top'],
    }
  }
}

/** What a dimension sets itself, with the sizes that it has after it was scaled. The style is scaled on the way. */
export function scaledSizes(info: DbDimensionStyleInfo, factor: number, own: StyleOverrides): StyleOverrides {
  info.scale(factor)
  const { beyondLength, originOffset } = info.getLine().extendLine
  return {
    ...own,
    text: { ...own.text, height: info.getText().height },
    arrow: { ...own.arrow, size: info.getArrow().size },
    line: { ...own.line, extendLine: { ...own.line?.extendLine, beyondLength, originOffset } },
  }
}

/** By which an uneven transform enlarges sizes. */
export const meanFactor = ({ a, b, c, d }: MatrixRecord): number => Math.sqrt(Math.abs(a * d - b * c))

/** Units in which a length that has grown is written as it was before. */
export function unitAfterGrowth({ linear, ...unit }: PrimaryUnitGroup, growth: number): PrimaryUnitGroup {
  const dimlfac = (linear.dimlfac > 0 && !linear.scaleApplyToLayout ? linear.dimlfac : 1) / growth
  return { ...unit, linear: { ...linear, dimlfac, scaleApplyToLayout: false } }
}
