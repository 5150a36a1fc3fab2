import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/paramFields.ts'
import { loadSymbols } from '#database/library/symbolLibrary.ts'
import { LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { ArchCmd, type Placed } from '../shared/archCmd.ts'
import { HeldJig } from '../shared/heldJig.ts'

interface RoseParams {
  symbolId: string
  scale: number
}

class RoseDiagramJig extends HeldJig<RoseParams> {
  protected readonly layerFunction = LayerTranslateKeyEnum.SYMBOL
  readonly fields: readonly ParamField<RoseParams>[] = [
    { field: 'scale', message: 'arch.rose.scale', kind: 'number', default: 1.5, min: 0.01, max: 1000, step: 0.5 },
    {
      ...{ field: 'symbolId', message: 'arch.rose.symbol', kind: 'symbol', default: '' },
      library: { major: 'arch', folder: '符号', name: 'windRose' },
    },
  ]

  override onPrepare(): void {
    super.onPrepare()
    const { drawing, params } = this
    if (!params.symbolId || drawing.getSymbol(params.symbolId)) return
    // What was used last may come from another drawing. Without a connection the panel says that it is missing.
    const show = () => this.isRunning && this.onParamsChanged({})
    loadSymbols(drawing, [params.symbolId]).then(show, (error) => console.warn('A symbol could not be loaded', error))
  }
  protected sample(): Placed | undefined {
    const { symbolId, scale } = this.params
    if (!this.drawing.getSymbol(symbolId) || !(scale > 0)) return undefined
    return { typeName: ObjectNameEnum.BlockReference, symbolId, sx: scale, sy: scale, sz: 1 }
  }
}

/** How often the wind comes from where. */
export default class RoseDiagramCmd extends ArchCmd<Placed[]> {
  protected readonly label = 'RoseDiagramCmd'
  protected override readonly layerFunction = LayerTranslateKeyEnum.SYMBOL

  override initJig(attrs: this['attrs']) {
    return new RoseDiagramJig(attrs)
  }
  override onEnd(roses?: Placed[]): Promise<unknown> | undefined {
    return roses?.length ? this.place(roses) : undefined
  }
}
