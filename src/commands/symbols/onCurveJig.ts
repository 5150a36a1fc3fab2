import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { footOn, nearestPlace, type Place, piecesOf } from '#database/entities/base/standing.ts'
import type { Point } from '#geometry/base/types.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { InputMode, type Keyword } from '../framework/input/vocabulary.ts'
import { ParamsJig } from '../framework/panels/paramsJig.ts'
import type { PreviewRecord } from '../framework/previews/previewSet.ts'
import type { Question } from './question.ts'

/** Where a symbol stands: on a curve, or freely at a point. */
export interface Standing {
  point: Point
  curve?: DbEntity
  place?: Place
}

const PREVIEW = 'symbol'
const CURVE = 'curve'

/** Takes a line, an arc, a circle or a free point, and then the points of a symbol that stands there. */
export abstract class OnCurveJig<P extends object> extends ParamsJig<P, PreviewRecord> {
  protected base?: Standing
  /** Behind the base, in the order in which they were given. */
  protected points: Point[] = []
  private next?: Point
  private hovered?: DbEntity
  private question?: Question
  protected made?: PreviewRecord

  /** What is asked for first. */
  protected abstract readonly baseMessage: string
  /** How many points the symbol has behind its base; Enter may end it before. */
  protected abstract get pointCount(): number
  /** The symbol with these points; nothing while there are too few. */
  protected abstract build(base: Standing, points: readonly Point[]): PreviewRecord | undefined
  /** Words of the prompt for values that have no other place at the command line. */
  protected get words(): Keyword[] {
    return []
  }
  protected accepts(_curve: DbEntity): boolean {
    return true
  }
  /** Whether the foot on the curve goes along with the next point. */
  protected get slides(): boolean {
    return true
  }

  // ----- what is asked -----

  override onStartStage(): void {
    const { base, points, question, words } = this
    if (question) {
      this.startPos = undefined
      this.inputViewController.setInputMode(InputMode.INPUT)
      this.setUserInputControls({ TreatSpaceAsEnter: false })
      this.setMessage(this.text(question.ask), [], question.present)
      return
    }
    this.startPos = points.at(-1) ?? base?.point
    this.setCursor(base ? 'cross' : 'rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, PlaceOnCurve: !base })
    const asked = base ? 'noun.point.next' : this.baseMessage
    this.setMessage(this.text(words.length ? 'cmd.specify.Aor' : 'cmd.specify.A', { A: asked }), words)
  }

  protected askFor(question: Question): void {
    this.question = question
    this.resetStage()
  }

  // ----- what is shown -----

  private curveAt(pos: Point): DbEntity | undefined {
    const canSit = (entity: DbEntity) => piecesOf(entity).length > 0 && this.accepts(entity)
    return this.view.getSelectUtil().setRequireEditable(false).setFilterFunction(canSit).getEntityByPos(pos)
  }

  override onUpdate(): void {
    if (this.question) {
      this.acquireString(false, true)
      return
    }
    const point = this.acquirePoint()?.point
    this.next = point && { x: point.x, y: point.y }
    if (!this.base) this.mark(point && this.curveAt(point))
    else this.show()
  }
  private mark(curve?: DbEntity): void {
    if (curve === this.hovered) return
    this.hovered = curve
    const { id: _id, cid: _cid, customedProps: _props, ...attrs } = curve?.attrs ?? {}
    const shown = curve && ({ ...attrs, typeName: curve.typeName, color: DEFAULT_COLOR.selectColor } as PreviewRecord)
    this.setPreviewEntity(CURVE, shown)
  }

  /** The foot of the symbol with these points. */
  private standing(points: readonly Point[]): Standing | undefined {
    const { base } = this
    if (!base?.curve || !base.place || !this.slides || !points[0]) return base
    const place = footOn(piecesOf(base.curve), base.place.index, points[0])
    return { ...base, place, point: place.point }
  }
  private show(): void {
    const points = this.next ? [...this.points, this.next] : this.points
    const base = this.standing(points)
    this.made = base && this.build(base, points)
    this.setPreviewEntity(PREVIEW, this.made)
  }

  // ----- answers -----

  override canMoveToNextStage(): boolean {
    const { next, question, values, nextPos, base, points } = this
    if (question) return values.typed !== undefined
    if (!next || !(nextPos || values.typed)) return false
    const last = points.at(-1) ?? (base?.curve ? undefined : base?.point)
    if (!last || !samePoint(last, next)) return true
    this.setHint(this.text('tips.draw.impossible'))
    return false
  }

  override onStopStage(): void {
    const { question, next, base } = this
    if (question) {
      this.question = undefined
      question.take(this.values.typed?.text ?? question.present)
      return
    }
    if (!next) return
    if (base) this.points.push(next)
    else this.takeBase(next)
    if (this.base && this.points.length >= this.pointCount) this.finish()
  }
  private takeBase(point: Point): void {
    const curve = this.curveAt(point)
    const place = curve && nearestPlace(piecesOf(curve), point)
    this.mark()
    this.base = { point: place?.point ?? point, curve, place }
  }

  protected finish(): void {
    this.next = undefined
    this.show()
    this.end(this.made)
  }

  override onEnterEmpty(): void {
    if (this.question) {
      this.question = undefined
      this.resetStage()
    } else if (this.points.length) this.finish()
    else this.cancel()
  }

  override undo(): void {
    if (this.question) return
    if (this.points.length) this.points.pop()
    else this.base = undefined
    this.setPreviewEntity(PREVIEW)
    this.resetStage()
  }
}
