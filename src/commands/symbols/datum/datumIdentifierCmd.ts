/*
 * Places a datum letter on a curve or at a free point. OnCurveJig collects the base and the points
 * behind it and calls build for each preview; the record last built is what the command receives
 * in onEnd and passes to commitSymbol. The lead type decides how many points are asked for, and
 * the prompt words change the same params as the panel fields. After a commit the letter moves on
 * by one.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { DatumLeadTypeEnum, type DatumProps, DatumTypeEnum } from '#database/entities/datum/datumIdentifier.ts'
import { findCurrentDatumStyle, letterHeight } from '#database/entities/datum/datumStyle.ts'
import { refEntAt, squareOffset } from '#database/entities/datum/symbolOnCurve.ts'
import type { Point } from '#geometry/base/types.ts'
import { sub } from '#geometry/base/vec.ts'
import { paperRatio } from '../../draw/paperRatio.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import type { PreviewRecord } from '../../framework/previews/previewSet.ts'
import { commitSymbol } from '../commitSymbol.ts'
import { OnCurveJig, type Standing } from '../onCurveJig.ts'

type Params = Pick<DatumProps, 'textContent' | 'datumLeadType' | 'datumType'>

/** On paper, when the style leaves it open. */
const MAX_LETTERS = 2

/** From "A" to "Z", and again. */
export function getNextDatumTextContent(letter: string): string {
  // Z, z, an empty text and anything longer than one letter all lead back to A, so "AB" is
  // followed by "A". Case is kept otherwise: "b" gives "c".
  if (!/^[A-Za-z]$/.test(letter) || letter.toUpperCase() === 'Z') return 'A'
  return String.fromCharCode(letter.charCodeAt(0) + 1)
}

export class DatumIdentifierJig extends OnCurveJig<Params> {
  protected readonly baseMessage = 'noun.datumSymbol.pointOrLineOrArc'
  readonly fields: readonly ParamField<Params>[] = [
    { field: 'textContent', message: 'noun.datumSymbol.datumTextContent', kind: 'text', default: 'A' },
    {
      field: 'datumLeadType',
      message: 'noun.datumSymbol.lead',
      kind: 'select',
      default: DatumLeadTypeEnum.Straight,
      options: [
        { value: DatumLeadTypeEnum.Straight, message: 'noun.datumSymbol.straight' },
        { value: DatumLeadTypeEnum.BrokenLine, message: 'noun.datumSymbol.brokenLine' },
      ],
    },
    {
      field: 'datumType',
      message: 'noun.datumSymbol.start',
      kind: 'select',
      default: DatumTypeEnum.Specify,
      options: [
        { value: DatumTypeEnum.Specify, message: 'noun.datumSymbol.startOfStyle' },
        { value: DatumTypeEnum.Any, message: 'noun.datumSymbol.arrow' },
      ],
    },
  ]

  private get isBroken(): boolean {
    return this.params.datumLeadType === DatumLeadTypeEnum.BrokenLine
  }
  /**
   * A broken lead takes the place of the symbol and then one bend. Enter after the first point
   * ends it with no bend, and build copes with that.
   */
  protected override get pointCount(): number {
    return this.isBroken ? 2 : 1
  }

  protected override get words(): Keyword[] {
    // The prompt offers the lead type that is not in force, so the same word switches back and
    // forth.
    const lead = this.isBroken ? DatumLeadTypeEnum.Straight : DatumLeadTypeEnum.BrokenLine
    const letter = () =>
      this.askFor({
        ask: 'cmd.datumIdentifier.letter',
        present: this.params.textContent,
        // Text beyond two characters is cut here and once more in build, because the panel field
        // can set textContent without passing through this question.
        take: (text) => this.changeParams({ textContent: text.slice(0, MAX_LETTERS) }),
      })
    return [
      { intlId: 'noun.datumSymbol.datumTextContent', abbreviation: 'L', handle: letter },
      {
        intlId: `noun.datumSymbol.${lead}`,
        abbreviation: this.isBroken ? 'S' : 'B',
        // Params change before the stage restarts, since onStartStage reads words again and must
        // find the new lead type; otherwise the prompt would go on offering the one just chosen.
        handle: () => {
          this.changeParams({ datumLeadType: lead })
          this.resetStage()
        },
      },
    ]
  }

  /**
   * The first point places the symbol and the rest become the bends of the lead. Both are stored
   * relative to the base: with the base at (10, 10), a bend at (30, 20) is kept as (20, 10).
   */
  protected override build({ point, curve, place }: Standing, points: readonly Point[]): PreviewRecord | undefined {
    const [first, ...bends] = points
    if (!first) return undefined
    const style = findCurrentDatumStyle(this.drawing)
    // The letter height of the style is a paper size, so it is scaled to the drawing: a height of
    // 3.5 at a ratio of 2 gives 7, and squareOffset is then handed 14.
    const fontSize = letterHeight(style.properties) * paperRatio(this.drawing)
    // On a curve the offset is derived from the place on it; at a free point it is the plain
    // vector from base to pointer.
    const symbolPoint = place ? squareOffset(place, first, 2 * fontSize) : sub(first, point)
    const customedProps: DatumProps = {
      ...this.params,
      textContent: String(this.params.textContent ?? '').slice(0, MAX_LETTERS),
      symbolPoint,
      linePoints: bends.map((bend) => sub(bend, point)),
      fontSize,
      drawingRotate: this.view.coordinate.currentRotate,
      // One that stands in for a missing standard has no name that could be stored.
      ...(style.status !== 'temp' && { styleId: style.selId }),
      ...(curve && place && { refEnt: refEntAt(curve, place, symbolPoint) }),
    }
    return { typeName: ObjectNameEnum.DatumIdentifier, position: point, customedProps }
  }
  /** The next letter is proposed to the next command. */
  advance(): void {
    // Runs after commitSymbol has been given its record. The record holds its own copy of the
    // text, so the letter just placed does not change with it.
    this.changeParams({ textContent: getNextDatumTextContent(this.params.textContent) })
  }
}

export default class DatumIdentifierCmd extends BaseCmd<PreviewRecord> {
  override initJig(attrs: this['attrs']): DatumIdentifierJig {
    return new DatumIdentifierJig(attrs)
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(made?: PreviewRecord): void {
    // A cancelled run stores nothing and does not use up a letter.
    if (!made) return
    commitSymbol(this, 'addDatumIdentifier', made)
    ;(this.jig as DatumIdentifierJig).advance()
  }
}
