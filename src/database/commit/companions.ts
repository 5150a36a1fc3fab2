import { DbEntity } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { type ObjectAttrs, sameData } from '#database/core/objects/record.ts'
import { cross, samePoint, sub, unit } from '#geometry/base/vec.ts'
import { endsOf, isJoinedLine, placeOn } from './joinedSince.ts'

interface Records {
  from?: ObjectAttrs
  to?: ObjectAttrs
}
/** What a step has changed in an object, which may have become another one since. */
export interface Changed extends Records {
  object: DbObject
}

const isMet = ({ object, from }: Changed): boolean => !sameData(from, object.attrs)

/** What is measured names the dimensions that follow it. */
const namesIn = (changed: readonly Changed[]): Set<string> =>
  new Set(
    changed.flatMap(({ object }) =>
      object instanceof DbEntity && !object.isDimension ? (object.attrs.reactorIds ?? []) : [],
    ),
  )

/**
 * What somebody has moved only together with something else: a door with its wall, a dimension with what it measures.
 * Where others have been at work there it follows once more, and doesn't go where it had gone.
 */
export class Companions {
  private readonly hosts: ReadonlyMap<string, Changed>
  private readonly met: ReadonlySet<Changed>
  private readonly measured: ReadonlySet<string>
  private readonly metMeasured: ReadonlySet<string>

  /** `lost` is what the step has changed and others have deleted, by its name. */
  constructor(
    changed: readonly Changed[],
    private readonly lost: ReadonlyMap<string, Records>,
  ) {
    const met = changed.filter(isMet)
    this.hosts = new Map(changed.flatMap((one) => (isJoinedLine(one.object) ? [[one.object.selId, one]] : [])))
    this.met = new Set(met)
    this.measured = namesIn(changed)
    this.metMeasured = namesIn(met)
  }

  has(one: Changed): boolean {
    return this.hasOtherHost(one) || (this.wentWithHost(one) && !isLeftBehind(one)) || this.wentWithMeasured(one)
  }

  /** Its line has been deleted, and it stands in another one that lies there. */
  private hasOtherHost({ object, from }: Changed): boolean {
    const former = this.lost.get(from?.customedProps?.wallId)
    const host = former && object.drawing.getObject(object.attrs.customedProps?.wallId)
    return isJoinedLine(host) && !host.isDestroyed()
  }

  private wentWithHost(one: Changed): boolean {
    const { from, to } = one
    const host = this.hosts.get(from?.customedProps?.wallId)
    const [was, is] = [endsOf(host?.from), endsOf(host?.to)]
    if (!host || !was || !is || !from?.position || !to?.position) return false
    if ((!isMet(one) && !this.met.has(host)) || goesAsDecided(host)) return false
    return placeOn(was, from.position) !== undefined && placeOn(is, to.position) !== undefined
  }

  private wentWithMeasured(one: Changed): boolean {
    const { object } = one
    if (!(object instanceof DbEntity) || !object.isDimension) return false
    const names = isMet(one) ? this.measured : this.metMeasured
    return [object.selId, ...(object.attrs.reactorIds ?? [])].some((name) => names.has(name))
  }
}

/** Then what stands in it goes there, too. Lines are changed first. */
function goesAsDecided({ object, from, to }: Changed): boolean {
  const [was, is, before, after] = [from, to, object.originAttrs, object.attrs].map(endsOf)
  if (!was || !is || !before || !after || object.isDestroyed()) return false
  return was.every((end, i) => samePoint(sub(is[i], end), sub(after[i], before[i]), 1e-2))
}

/** Whether its line has gone away from under it, along itself: nothing that follows knows then where it stands. */
function isLeftBehind({ object, from, to }: Changed): boolean {
  const host = endsOf(object.drawing.getObject(from?.customedProps?.wallId)?.attrs)
  const { position } = object.attrs
  if (!host || !from || !to || !position || placeOn(host, position) !== undefined) return false
  const isInLine = Math.abs(cross(unit(sub(host[1], host[0])), sub(position, host[0]))) < 1
  return isInLine && placeOn(host, object.carriedOver(object.attrs, from, to).position) !== undefined
}
