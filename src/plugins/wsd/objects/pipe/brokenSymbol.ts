import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { PendingChanges } from '#database/core/drawing/drawing.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { copyPoint, samePoint } from '#geometry/base/vec.ts'
import { offsetFrom } from '#plugins/shared/joints/axis.ts'
import { JOINT } from '#plugins/shared/joints/nearby.ts'
import { entitiesOfType } from '#plugins/shared/lines/beside.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { isReshaped } from '#plugins/shared/lines/relations.ts'
import { DbBaseWsdValve, type ValveParams } from '#plugins/shared/pipes/valve.ts'
import { WaterType } from '../../names.ts'
import type { BrokenPipeSymbolPair } from './props.ts'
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

const listsIn = ({ id, cid }: DbObject, { startSymbolId, endSymbolId }: BrokenPipeSymbolPair) =>
  [id, cid].some((name) => name && (name === startSymbolId || name === endSymbolId))
const isOpenAt = ({ customedProps }: DbWaterPipe, symbol: DbBrokenPipeSymbol): boolean =>
  customedProps.brokenPipeSymbolPairs.some((pair) => listsIn(symbol, pair))
/** The pipe that is open at it; of one that was divided there the other piece may be that on which it stands. */
function openAt(symbol: DbBrokenPipeSymbol): DbWaterPipe | undefined {
  const own = linked(symbol, symbol.customedProps.pipeId)
  if (isDbWaterPipe(own) && isOpenAt(own, symbol)) return own
  // Seldom: there are thousands of pipes.
  return entitiesOfType(symbol.drawing, WaterType.WATER_PIPE)
    .filter(isDbWaterPipe)
    .find((pipe) => isOpenAt(pipe, symbol))
}
const isInLineWith = ({ position }: DbBrokenPipeSymbol, { axis }: DbWaterPipe): boolean =>
  Math.abs(offsetFrom(axis, position)) <= JOINT

const hasMoved = ({ position, originAttrs }: DbBrokenPipeSymbol): boolean =>
  originAttrs !== undefined && !samePoint(originAttrs.position, position)

const symbolsOf = ({ drawing }: DbWaterPipe, pairs: readonly BrokenPipeSymbolPair[] = []): DbBrokenPipeSymbol[] =>
  pairs.flatMap(({ startSymbolId, endSymbolId }) =>
    [startSymbolId, endSymbolId].map((id) => id && drawing.getObject(id)).filter(isBrokenSymbol),
  )

/** The opening follows its two symbols. Without one of them the other goes as well, and the pipe is whole. */
function followBrokenSymbols(changes: PendingChanges): void {
  const { createItems, updateItems, destroyItems } = changes
  const gone = [...destroyItems.values()].filter(isBrokenSymbol)
  const leave = ({ id, cid }: DbBrokenPipeSymbol, pipe: DbWaterPipe) => {
    for (const name of [id, cid]) if (name) pipe.removeRefBrokenSymbol(name)
    changes.updateEntity(pipe)
  }
  for (const symbol of [...updateItems.values()].filter(isBrokenSymbol)) {
    const pipe = openAt(symbol)
    if (!pipe) continue
    if (!isInLineWith(symbol, pipe)) {
      const own = linked(symbol, symbol.customedProps.pipeId)
      // Moved away by hand it stays; what went with a part of its run has lost the other one.
      if ([pipe, own].filter(isDbWaterPipe).some(isReshaped)) leave(symbol, pipe)
      else if (hasMoved(symbol)) gone.push(symbol)
      continue
    }
    const { position } = symbol
    const brokenPipeSymbolPairs = pipe.customedProps.brokenPipeSymbolPairs.map((pair) => {
      const end = [symbol.id, symbol.cid].includes(pair.startSymbolId) ? 'start' : 'end'
      return listsIn(symbol, pair) && !samePoint(pair[end], position) ? { ...pair, [end]: copyPoint(position) } : pair
    })
    if (brokenPipeSymbolPairs.every((pair, i) => pair === pipe.customedProps.brokenPipeSymbolPairs[i])) continue
    pipe.write({ brokenPipeSymbolPairs })
    changes.updateEntity(pipe)
  }
  for (const symbol of gone) {
    const pipe = openAt(symbol)
    if (pipe) leave(symbol, pipe)
  }
  const now = [...createItems.values(), ...updateItems.values()].filter(isDbWaterPipe)
  // A step that is done again may open one between symbols that somebody has taken away meanwhile.
  for (const pipe of now)
    for (const { startSymbolId, endSymbolId } of pipe.customedProps.brokenPipeSymbolPairs)
      for (const id of [startSymbolId, endSymbolId]) if (id && !linked(pipe, id)) pipe.removeRefBrokenSymbol(id)

  // Where nothing is open any more they have nothing to tell.
  const former = [...updateItems.values(), ...destroyItems.values()].filter(isDbWaterPipe)
  const told = former.flatMap((pipe) => symbolsOf(pipe, pipe.originAttrs?.customedProps.brokenPipeSymbolPairs))
  if (!told.length) return
  const needed = new Set(
    now.flatMap((pipe) => (pipe.isDestroyed() ? [] : symbolsOf(pipe, pipe.customedProps.brokenPipeSymbolPairs))),
  )
  for (const symbol of new Set(told)) {
    if (needed.has(symbol) || symbol.isDestroyed() || gone.includes(symbol)) continue
    const pipe = linked(symbol, symbol.customedProps.pipeId)
    changes.destroyEntity(symbol)
    if (!isDbWaterPipe(pipe) || pipe.isDestroyed()) continue
    pipe.setDevices(pipe.getDevices().filter((device) => device !== symbol))
    changes.updateEntity(pipe)
  }
}
