import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { DbBaseWsdValve, type ValveParams } from '#plugins/shared/pipes/valve.ts'
import { WaterType } from '../../names.ts'
import { type DbWaterPipe, isDbWaterPipe } from './waterPipe.ts'

/** To each side of the pipe, in millimetres on paper. */
const REACH = 2

/** Stands where a pipe is left out of the drawing. Two of them make a pair, between which the pipe is open. */
export class DbBrokenPipeSymbol extends DbBaseWsdValve<ValveParams & { drawingRatio: number }> {
  static override readonly typeName: string = WaterType.BrokenPipeSymbol
  static override readonly defaultProps: object = { drawingRatio: 100 }

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followBrokenSymbols, 'hosted')
  }

  override buildTemplateEntitiesAttributes({ drawingRatio }: { drawingRatio: number }): TemplateRecord[] {
    const reach = REACH * drawingRatio
    const half = (from: number, to: number, isSweep: boolean) => ({
      typeName: ObjectNameEnum.Arc,
      start: { x: 0, y: from },
      end: { x: 0, y: to },
      radius: reach / 2,
      isLargeArc: false,
      isSweep,
    })
    return [half(-reach, 0, false), half(0, reach, true)]
  }
}

const isBrokenSymbol = (object: unknown): object is DbBrokenPipeSymbol => object instanceof DbBrokenPipeSymbol
const namesOf = ({ id, cid }: DbObject): (string | undefined)[] => [id, cid]

function pipeOf(symbol: DbBrokenPipeSymbol): DbWaterPipe | undefined {
  const pipe = linked(symbol, symbol.customedProps.pipeId || symbol.originAttrs?.customedProps.pipeId)
  return isDbWaterPipe(pipe) ? pipe : undefined
}

/** The opening follows its two symbols. Without one of them the other goes as well, and the pipe is whole. */
function followBrokenSymbols(changes: PendingChanges): void {
  const updated = [...changes.updateItems.values()].filter(isBrokenSymbol)
  const hasLeft = (symbol: DbBrokenPipeSymbol) => !symbol.customedProps.pipeId
  for (const symbol of updated) {
    const pipe = hasLeft(symbol) ? undefined : pipeOf(symbol)
    const { position } = symbol
    const names = namesOf(symbol)
    const pairs = pipe?.customedProps.brokenPipeSymbolPairs.map((pair) => {
      if (names.includes(pair.startSymbolId) && !samePoint(pair.start, position))
        return { ...pair, start: copyPoint(position) }
      return names.includes(pair.endSymbolId) && !samePoint(pair.end, position)
        ? { ...pair, end: copyPoint(position) }
        : pair
    })
    if (!pipe || !pairs?.some((pair, i) => pair !== pipe.customedProps.brokenPipeSymbolPairs[i])) continue
    pipe.write({ brokenPipeSymbolPairs: pairs })
    changes.updateEntity(pipe)
  }
  for (const symbol of [...updated.filter(hasLeft), ...[...changes.destroyItems.values()].filter(isBrokenSymbol)]) {
    const pipe = pipeOf(symbol)
    const other = namesOf(symbol).flatMap((name) => (name && pipe?.removeRefBrokenSymbol(name)) || [])[0]
    if (!pipe || !other) continue
    const partner = linked(pipe, other)
    if (partner) changes.destroyEntity(partner)
    pipe.setDevices(pipe.getDevices().filter((device) => !device.isDestroyed()))
    changes.updateEntity(pipe)
  }
}
