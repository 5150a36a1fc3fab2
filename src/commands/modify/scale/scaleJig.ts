/*
 * Asks for a scale factor about the base point, typed, shown by the pointer or derived from a
 * reference length and a wanted one. The selection sets the distance at which the pointer means a
 * factor of 1. Whatever the source, a factor passes through factorOf, so that zero, negative and
 * infinite values never reach the preview or the result. A factor given directly is remembered and
 * proposed the next time.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { sessionTexts } from '#common/page/storage.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { lastUsed } from '../../framework/lastUsed.ts'
import type { Motion } from '../../framework/previews/motion.ts'
import { InputMode, type Keyword } from '../../framework/input/vocabulary.ts'
import { Ask, ReferenceJig } from '../referenceJig.ts'

export interface ScaleData {
  models: DbEntity[]
  basePoint: Point
  scale: number
  isCopy: boolean
}

const FACTOR_KEY = 'scaleFactor'
/** The size of what has none. */
const NO_SIZE = 100

/** Half the largest extent: so far from the base point the pointer leaves everything as it is. */
export function getBaseReferenceLength(entities: readonly DbEntity[]): number {
  let largest = 0
  for (const entity of entities) {
    // Points do not count, so a selection of nothing else falls back to NO_SIZE.
    if (entity.typeName === ObjectNameEnum.Point) continue
    const { minX, minY, maxX, maxY } = entity.bbox()
    largest = Math.max(largest, maxX - minX, maxY - minY)
  }
  // Extents of 200 by 80 give 100. An empty selection, a zero extent or a bounding box that is not
  // finite gives 50.
  return (Number.isFinite(largest) && largest > 0 ? largest : NO_SIZE) / 2
}

/**
 * Undefined means that there is nothing to show: the preview is emptied and the stage cannot be
 * left with it.
 */
const factorOf = (value: number): number | undefined => (Number.isFinite(value) && value > 0 ? value : undefined)

export class ScaleJig extends ReferenceJig<ScaleData> {
  readonly operation = 'scale'
  protected readonly kind = 'SCALE'
  protected readonly prompts = {
    value: 'cmd.scale.factorOf',
    reference: 'cmd.scale.referenceLength',
    wanted: 'cmd.scale.newLength',
  }
  isCopy = false
  /**
   * The distance from the base point that stands for a factor of 1; set anew for each selection.
   */
  baseReferenceLen = NO_SIZE / 2

  override onSelected(entities: DbEntity[]): void {
    super.onSelected(entities)
    this.baseReferenceLen = getBaseReferenceLength(entities)
  }

  /** A factor is no length that could hold the pointer. */
  protected fieldAt(stage: number): InputMode {
    return stage === Ask.value ? InputMode.INPUT : InputMode.LENGTH
  }
  /**
   * The default of 0 is no factor, so nothing is proposed until one has been stored.
   */
  protected override proposal(): number | undefined {
    return factorOf(lastUsed.get<number>(FACTOR_KEY, 0, sessionTexts))
  }

  protected override readValue(): number | undefined {
    this.acquireDistance()
    const { values, inputViewController: input, cursor } = this
    // Text in the field counts before it is confirmed, but not while the program itself has filled
    // it, or that would override the pointer.
    const text = values.typed?.text ?? (input.inputFromProgram ? '' : input.acquireString())
    const typed = values.typed ?? (text ? values.read(text) : undefined)
    // A typed point is no factor. Its distance is used as the reach further down, just like that
    // of the pointer.
    const factor = typed?.point ? undefined : factorOf(typed?.distance ?? 0)
    if (factor) return factor
    // A number that is no factor is refused; until it is confirmed the pointer goes on showing one.
    const reach = values.typed ? values.typed.point && values.typed.distance : cursor && distance(this.center, cursor)
    // With a reference length of 100, a pointer 150 away gives 1.5. On the base point itself the
    // reach is 0 and there is no factor.
    return factorOf((reach || 0) / this.baseReferenceLen)
  }
  /**
   * A length of zero or less counts as not typed, so the pointer is used for the wanted length
   * instead.
   */
  protected override readTyped(): number | undefined {
    this.acquireDistance()
    return factorOf(this.values.typed?.distance ?? 0)
  }
  protected override measure(from: Point, to: Point): number {
    return distance(from, to)
  }
  /**
   * A length of 40 that shall be 100 gives 2.5. Without a reference the division by zero gives
   * infinity, which factorOf turns into undefined.
   */
  protected override amountFor(wanted: number): number | undefined {
    return factorOf(wanted / (this.reference ?? 0))
  }
  protected override motions(scale: number): Motion[] {
    return [{ scale, base: this.center }]
  }

  protected override get valueKeywords(): Keyword[] {
    const handle = () => {
      // Set before the stage is reset, so that the keyword is not offered a second time.
      this.isCopy = true
      this.leaveOriginals()
    }
    return this.isCopy ? [] : [{ intlId: 'cmd.rotate.copy', abbreviation: 'C', handle }]
  }

  protected override finish(scale: number): void {
    // A factor found through a reference fits only what was measured, so it is not remembered. Six
    // digits are stored, 1.23456789 as 1.23457, while the result keeps the full value.
    if (this.reference === undefined) lastUsed.set(FACTOR_KEY, Number(scale.toPrecision(6)), sessionTexts)
    this.end({ models: this.selected, basePoint: this.center, scale, isCopy: this.isCopy })
  }
}
