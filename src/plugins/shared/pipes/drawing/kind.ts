import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbBaseWaterPipe } from '../baseWaterPipe.ts'

/** What the steps that draw pipes ask of a discipline. */
export interface PipeKind<D extends DbBaseWaterPipe<any> = DbBaseWaterPipe<any>> {
  pipeType: string
  standpipeType: string
  isPipe(entity: DbEntity): entity is D
  /** The parameters in which a pipe has to be like the one that goes on from it, so that both are one. */
  alike: readonly string[]
}
