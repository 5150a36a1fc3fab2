import { extinguisherSymbols } from '../../panels/outside/symbols.ts'
import { UpdateKindCmd } from './updateKindCmd.ts'

export default class UpdateExtinguisherCmd extends UpdateKindCmd {
  /** The first of its list, as when one is placed. */
  protected async symbolOf(type: unknown): Promise<string | undefined> {
    const lists = await extinguisherSymbols(this.drawing)
    return lists[Number(type) - 1]?.[0]?.id
  }
}
