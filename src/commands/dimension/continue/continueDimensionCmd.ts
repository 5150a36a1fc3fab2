import { ObjectNameEnum } from '#common/objectTypes.ts'
import { EditionType } from '#database/entities/dimension/continued/chain.ts'
import type { ChainProps } from '#database/entities/dimension/continued/geoAxisNet.ts'
import { findMecLayerIdByFunction } from '#database/layers/standards.ts'
import { queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../../framework/commitChanges.ts'
import { ContinueDimensionJig } from './continueDimensionJig.ts'

/** Stores a chain as it was shown. */
export function commitChain(cmd: BaseCmd, name: string, props: ChainProps): void {
  const { drawing } = cmd
  void commitChanges(cmd, name, [], (transaction) => {
    const layerId = findMecLayerIdByFunction('DIMENSION', drawing, transaction)
    const isArch = props.dimensionEdition === EditionType.ARCH
    const lacksStyle = isArch && props.alignedDimensions.some(({ styleId }) => !styleId)
    const styleId = lacksStyle ? queueArchDimensionStyle(transaction).selId : undefined
    const alignedDimensions = props.alignedDimensions.map((item) => ({ ...item, styleId: item.styleId ?? styleId }))
    transaction.newEntity(ObjectNameEnum.ContinueDimension, {
      ...newEntityAttrs(drawing),
      ...(layerId && { layerId }),
      customedProps: { ...props, alignedDimensions },
    })
  })
}

export default class ContinueDimensionCmd extends BaseCmd<ChainProps> {
  override initJig(attrs: this['attrs']): ContinueDimensionJig {
    return new ContinueDimensionJig({ ...attrs, editionType: EditionType.BASIC })
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(props?: ChainProps): void {
    if (props) commitChain(this, 'ContinueDimensionCmd', props)
  }
}
