import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { type ChainItem, EditionType } from '#database/entities/dimension/continued/chain.ts'
import { LETTER_HEIGHT } from '#database/entities/dimension/continued/continueDimension.ts'
import type { ChainProps } from '#database/entities/dimension/continued/geoAxisNet.ts'
import type { StyleOverrides } from '#database/entities/dimension/style.ts'
import { _VCH_ARCH } from '#database/styles/archDimensions.ts'
import type { DbDimensionStyleInfo } from '#database/entities/dimension/styleInfo.ts'
import { findCurrentDimensionStyle } from '#database/styles/dimensionStyles.ts'
import { ownStyles } from '#database/styles/tables.ts'
import type { Point } from '#geometry/base/types.ts'
import { add, dot, leftNormal, length, mul, rotateVector, samePoint, sub } from '#geometry/base/vec.ts'
import { direction, footOnLine } from '#geometry/line/lineMath.ts'
import { paperRatio } from '../../draw/paperRatio.ts'
import { InputMode, type Keyword } from '../../framework/input/vocabulary.ts'
import { BaseDlgJig, type DlgHandle } from '../../framework/panels/panelJigs.ts'
import { aligned } from '../linear.ts'
import { currentLetters, paperSizes } from '../paperSizes.ts'
import { atLength, chainThrough, type ItemLook } from './chainPoints.ts'
import type { ChainPick, NewChain } from './chainTies.ts'

/** Where the second point may lie, seen from the first. */
export type ChainDirection = 'freedom' | 'horizontal' | 'vertical'

export interface ChainParams {
  type: ChainDirection
  /** Identifier of a dimension style, for chains of the architecture edition. */
  dimensionStyle?: string
}

const CHAIN = 'chain'
const GUIDE = 'guide'
/** From what is measured to a dimension line that nobody has placed, in heights of its letters. */
const USUAL_DISTANCE = 3
export const GUIDE_LINE = 'ACAD_ISO03W100'

const directions = [
  { type: 'freedom', intlId: 'noun.dimension.chain.freedom', abbreviation: 'F' },
  { type: 'horizontal', intlId: 'noun.dimension.chain.horizontal', abbreviation: 'H' },
  { type: 'vertical', intlId: 'noun.dimension.chain.vertical', abbreviation: 'V' },
] as const

/** Sizes of a style for the sheet, in a drawing of that ratio. All of them: the style may come with the chain. */
export const sizesOf = (allDim: StyleOverrides | null | undefined, ratio: number): StyleOverrides => ({
  text: {
    offsetToLine: (allDim?.text?.offsetToLine ?? 1) * ratio,
    height: (allDim?.text?.height ?? 3.5) * LETTER_HEIGHT * ratio,
  },
  line: {
    extendLine: {
      originOffset: (allDim?.line?.extendLine?.originOffset ?? 3) * ratio,
      beyondLength: (allDim?.line?.extendLine?.beyondLength ?? 2) * ratio,
    },
  },
  arrow: { size: (allDim?.arrow?.size || 1) * ratio },
  fit: { dimScale: 1, dimtofl: true, dimtmove: 2, dimsoxd: false, dimatfit: 3, dimtix: true, dimupt: false },
})

/** Measures from point to point along one line: two points, the place of the dimension line, then as many as wanted. */
export class ContinueDimensionJig extends BaseDlgJig<NewChain> {
  params: ChainParams = { type: 'freedom' }
  private panel?: DlgHandle
  /** The measured points in the order in which they were given, all on the line through the first two. */
  private points: Point[] = []
  /** What was clicked for each of them. */
  private readonly picks: ChainPick[] = []
  private pointed?: Point
  /** From the measured points to the dimension line. */
  private away?: Point
  private next?: Point

  get editionType(): EditionType {
    return this.attrs.editionType ?? EditionType.BASIC
  }

  override onPrepare(): void {
    const { subType } = this.attrs
    const dialogTitle = subType && `noun.${subType}`
    const usualStyle = this.editionType === EditionType.ARCH ? _VCH_ARCH.name : undefined
    this.panel = this.showDlg('pointWiseDimension', { dialogTitle, usualStyle }, (type, data?: ChainParams) => {
      if (!this.isRunning) return
      if (type === 'closed' || type === 'cancel') this.cancel()
      else if (data) this.onDrawParamsChanged(data)
    })
  }

  /** Another direction means other points, but for the first one. */
  onDrawParamsChanged({ type, dimensionStyle }: ChainParams): void {
    const isOther = type !== this.params.type
    this.params = { type, dimensionStyle }
    if (!isOther) {
      this.update()
      return
    }
    if (this.points.length > 1) {
      this.points = []
      this.away = undefined
    }
    this.resetStage()
  }

  // ----- what is asked -----

  override onStartStage(): void {
    const { points, away } = this
    this.next = undefined
    this.startPos = points.at(-1)
    this.inputViewController.setInputMode(this.startPos ? InputMode.LENGTH : InputMode.INPUT)
    this.setUserInputControls({ DrawAcquireInputLine: false })
    if (away) this.setMessage(this.text('arch.selectOtherDimensionPoint'))
    else if (points.length > 1) this.setMessage(this.text('arch.selectDimensionLinePosition'))
    else this.setMessage(this.text(points.length ? 'arch.secondPoint' : 'arch.startPoint'), this.directionKeywords)
  }
  private get directionKeywords(): Keyword[] {
    return directions
      .filter(({ type }) => type !== this.params.type)
      .map(({ type, intlId, abbreviation }) => ({
        intlId,
        abbreviation,
        handle: () => {
          this.panel?.update?.({ type })
          this.onDrawParamsChanged({ ...this.params, type })
        },
      }))
  }

  // ----- what is shown -----

  override onUpdate(): void {
    // Only the distance from the measured line counts for the dimension line.
    const point = this.acquirePoint(undefined, { isLengthEnough: this.points.length > 1 })?.point
    this.next = point && this.placed(point)
    this.pointed = this.values.typed?.distance === undefined ? point : this.next
    this.showGuide(point)
    this.showChain()
  }

  /** What the pointer or a typed value stands for in the present step. */
  private placed(point: Point): Point {
    const { points, away, values, mousePos = point } = this
    const [first, second] = points
    const typed = values.typed?.distance
    if (!first) return point
    if (!second) return this.secondPoint(first, point, typed)
    const way = direction(first, second)
    if (away) {
      const last = points[points.length - 1]
      return typed === undefined ? footOnLine(first, second, point) : atLength(last, way, typed, mousePos)
    }
    const up = this.usualSide
    const height = typed === undefined ? dot(sub(point, second), up) : typed
    return add(second, mul(up, typed !== undefined && dot(sub(mousePos, second), up) < 0 ? -height : height))
  }

  /** Of the line through the first two points. */
  private get usualSide(): Point {
    const [first, second] = this.points
    const ends = [first, add(first, direction(first, second))].map((point) => ({ point }))
    return aligned.usualSide?.(ends, this.view.coordinate.currentAngle) ?? leftNormal(direction(first, second))
  }

  private secondPoint(first: Point, point: Point, typed?: number): Point {
    const { type } = this.params
    if (type === 'freedom' && typed === undefined) return point
    const axis = this.view.coordinate.currentAngle
    const offset = rotateVector(sub((typed !== undefined && this.mousePos) || point, first), -axis)
    const along = (part: number) => (typed === undefined ? part : Math.sign(Math.abs(part) < 1e-9 ? 0 : part) * typed)
    const x = type === 'vertical' ? 0 : along(offset.x)
    const y = type === 'horizontal' ? 0 : along(offset.y)
    return add(first, rotateVector({ x, y }, axis))
  }

  private showGuide(point?: Point): void {
    const [first, second = this.next] = this.points
    const foot = point && first && second && !samePoint(first, second) ? footOnLine(first, second, point) : undefined
    const isShown = point && foot && !samePoint(foot, point) && this.points.length > 1
    this.setPreviewEntity(
      GUIDE,
      isShown
        ? { typeName: ObjectNameEnum.Line, x1: foot.x, y1: foot.y, x2: point.x, y2: point.y, lineType: GUIDE_LINE }
        : undefined,
    )
  }

  private showChain(): void {
    const { points, next, away } = this
    const isPlacing = points.length > 1 && !away
    const shown = !next || isPlacing || this.isThere(next) ? points : [...points, next]
    const to = away ?? (isPlacing && next ? sub(next, points[1]) : { x: 0, y: 0 })
    const customedProps = shown.length > 1 && this.resultOf(chainThrough(shown, to, this.look))
    this.setPreviewEntity(
      CHAIN,
      customedProps
        ? {
            typeName: ObjectNameEnum.ContinueDimension,
            ...this.drawing.defaultAttrsManager.getDefaultAttrs(),
            customedProps,
          }
        : undefined,
    )
  }

  private get drawingRatio(): number {
    return this.drawing.activeLayout ? paperRatio(this.drawing) : this.editor.systemSetting.globalScale
  }
  /** Looked up anew each time: the style may be changed while the command runs. */
  private get look(): ItemLook {
    const { drawing, params, view } = this
    const current = findCurrentDimensionStyle(drawing)
    const layerId = drawing.currentLayer?.selId
    const { currentRotate } = view.coordinate
    const turned = currentRotate ? { readAxis: currentRotate } : {}
    if (this.editionType !== EditionType.ARCH)
      return {
        ...turned,
        ...currentLetters(drawing),
        layerId,
        styleId: current?.selId,
        color: DEFAULT_COLOR.byBlock,
        dimensionInfo: paperSizes(drawing, current?.selId, (current?.attrs.alternate ?? {}) as StyleOverrides),
      }
    const dimensionStyles = ownStyles(drawing, drawing.dimensionStyles)
    const style =
      dimensionStyles.find(({ selId }) => selId === params.dimensionStyle) ??
      dimensionStyles.find(({ attrs }) => attrs.name === _VCH_ARCH.name)
    const allDim = (style ? style.attrs.allDim : _VCH_ARCH.allDim) as StyleOverrides | undefined
    // A drawing without the style gets it together with the chain.
    return {
      ...turned,
      ...currentLetters(drawing),
      layerId,
      styleId: style?.selId,
      dimensionInfo: sizesOf(allDim, this.drawingRatio),
    }
  }
  private resultOf(alignedDimensions: ChainItem[]): ChainProps {
    return { drawingRatio: this.drawingRatio, alignedDimensions, dimensionEdition: this.editionType }
  }

  // ----- answers -----

  private isThere(point: Point): boolean {
    return this.points.some((known) => samePoint(known, point))
  }

  override canMoveToNextStage(): boolean {
    const { next, points, away, nextPos, values } = this
    // What merely follows the pointer is no answer.
    if (!next || !(nextPos || values.typed)) return false
    if ((points.length > 1 && !away) || !this.isThere(next)) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    this.take()
  }
  private take(): void {
    const { next, points, away } = this
    if (!next) return
    if (points.length > 1 && !away) this.away = sub(next, points[1])
    else {
      this.points = [...points, next]
      this.picks.push({ point: next, at: this.pointed ?? next })
    }
    this.next = undefined
  }

  /** Where the dimension line is shown, unless it would run through what is measured or its letters. */
  private get proposedAway(): Point {
    const { drawing, points, next, look } = this
    const style = drawing.getDimensionInfoById<DbDimensionStyleInfo>(look.styleId, ObjectNameEnum.AlignedDimension)
    const info = style.replace(look.dimensionInfo)
    const letters = info.getText().height * info.getFit().dimScale
    const shown = next && sub(next, points[1])
    return shown && length(shown) > letters ? shown : mul(this.usualSide, USUAL_DISTANCE * letters)
  }
  /** The first time it only fixes the dimension line; then it ends the chain. */
  override onEnterEmpty(): void {
    const { points, away } = this
    if (away || points.length < 2) {
      this.cancel()
      return
    }
    this.away = this.proposedAway
    this.resetStage()
  }
  /** Without a place for its line there is no chain yet. */
  override onEsc(): void {
    this.cancel()
  }
  override confirmed(): NewChain | undefined {
    const chain = this.away && this.resultOf(chainThrough(this.points, this.away, this.look))
    return chain && { ...chain, picks: this.picks }
  }

  /** Takes the last point back, and with the second one the dimension line. */
  override undo(): void {
    const { points } = this
    if (!points.length) return
    this.points = points.slice(0, -1)
    if (this.points.length < 2) this.away = undefined
    this.resetStage()
  }
}
