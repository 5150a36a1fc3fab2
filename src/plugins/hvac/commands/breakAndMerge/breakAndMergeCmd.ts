/*
 * Parts a duct at a click, or makes two ducts one when the click is near the point where they
 * meet. The jig turns the pointer into a Place, which is either a duct with a point on its axis or
 * two duct ends that coincide. Each accepted click submits its Place and starts the same stage
 * again, and the command commits it as a step of its own.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges } from '#commands/framework/commitChanges.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import { pixelsInDrawing } from '#commands/framework/pixels.ts'
import { BaseJig } from '#commands/framework/stages/baseJig.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, samePoint } from '#geometry/base/vec.ts'
import { type End, endPoint } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { heal } from '#plugins/shared/fittings/linking.ts'
import { entitiesHere } from '#plugins/shared/lines/beside.ts'
import { boxAbout } from '#plugins/shared/lines/nearbyDevices.ts'
import { type DbAirDuct, isDbAirDuct, isPtOnDuct } from '../../objects/ducts/airDuct.ts'

/**
 * Pixels, turned into drawing units at the present zoom, so the reach on the screen stays the
 * same.
 */
const REACH = 10

/**
 * A duct seen from one of its ends.
 */
interface Spoke {
  run: DbAirDuct
  end: End
}
/** A place within a duct, or where two of them meet. */
type Place = { duct: DbAirDuct; at: Point } | { joined: [Spoke, Spoke] }

class BreakAndMergeJig extends BaseJig<Place> {
  /**
   * Worked out anew from the pointer at each reading, so it follows the drawing as earlier clicks
   * have changed it.
   */
  private get place(): Place | undefined {
    const point = this.acquirePoint()?.point
    if (!point) return undefined
    const reach = pixelsInDrawing(this.view, REACH)
    const ducts = entitiesHere(this.drawing, boxAbout(point, reach)).filter(isDbAirDuct)
    const duct = ducts.find((one) => isPtOnDuct(one, point))
    if (!duct) return undefined
    // Distances to the ends are measured from the foot on the axis, so a click near the edge of a
    // wide duct still counts as near its end.
    const at = duct.axis.getNearest(point).snapPos
    const ends = ducts.flatMap((run) => (['start', 'end'] as const).map((end) => ({ run, end })))
    // On a duct so short that both ends are within reach, the start wins, as it is listed first.
    const own = ends.find(({ run, end }) => run === duct && distance(endPoint(run.axis, end), at) <= reach)
    if (!own) return { duct, at }
    const joint = endPoint(duct.axis, own.end)
    const next = ends.find(({ run, end }) => run !== duct && samePoint(endPoint(run.axis, end), joint, JOINT))
    // Near an end that meets no other duct there is no place at all, so no sliver is cut off
    // there.
    return next && { joined: [own, next] }
  }

  override onStartStage(): void {
    this.setUserInputControls({ DrawAcquireInputLine: false, PressEnterToCancelJig: true })
    this.setMessage(this.text('hvac.breakAndMerge.prompt'))
  }
  override onUpdate(): void {
    this.acquirePoint()
  }
  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    // Enter and other sources don't move on; a click that finds nothing leaves a hint and the
    // stage waits.
    const isFound = source === 'click' && this.place !== undefined
    if (source === 'click' && !isFound) this.setHint(this.text('hvac.breakAndMerge.nothing'))
    return isFound
  }
  override onStopStage(): void {
    void this.submit(this.place)
    // Back to the first stage, so one run of the command takes any number of clicks.
    this.resetStage(0)
  }
}

/** A click parts a duct; one where two alike meet makes them one again. */
export default class BreakAndMergeCmd extends BaseCmd<Place> {
  override initJig(attrs: this['attrs']) {
    return new BreakAndMergeJig(attrs)
  }
  override onEnd(place?: Place): Promise<unknown> | undefined {
    if (!place) return undefined
    if ('joined' in place)
      return commitChanges(
        this,
        'BreakAndMergeCmd',
        place.joined.map(({ run }) => run),
        (transaction) => heal(transaction, place.joined),
      )
    const { duct, at } = place
    return commitChanges(this, 'BreakAndMergeCmd', [duct], (transaction) => {
      // The same point given twice leaves no gap: a duct from 0 to 800 clicked at 300 yields 0 to
      // 300 and 300 to 800. The pieces are new entities made from the old duct, which is removed
      // after them.
      for (const piece of duct.getBreakCurves(at, at)) transaction.newEntityByDbModel(piece)
      transaction.destroyEntity(duct)
    })
  }
}
