/*
 * Runs the drawing of a new chain and stores the result in one commit. The jig gathers the points
 * and hands a NewChain to onEnd, which passes it to commitChain; there layer, style and ties are
 * filled in before the entity is queued. An end without props stores nothing.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { EditionType } from '#database/entities/dimension/continued/chain.ts'
import { findMecLayerIdByFunction } from '#database/layers/standards.ts'
import { queueArchDimensionStyle } from '#database/styles/archDimensions.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../../framework/commitChanges.ts'
import { nameChain, type NewChain, tiedItems } from './chainTies.ts'
import { ContinueDimensionJig } from './continueDimensionJig.ts'

/** Stores a chain as it was shown. */
export function commitChain(cmd: BaseCmd, name: string, { picks, ...props }: NewChain): void {
  const { drawing } = cmd
  void commitChanges(cmd, name, [], (transaction) => {
    const layerId = findMecLayerIdByFunction('DIMENSION', drawing, transaction)
    const isArch = props.dimensionEdition === EditionType.ARCH
    // One style is queued for the whole chain if even one item of an ARCH chain lacks it; items
    // that have a styleId keep theirs through the ?? below.
    const lacksStyle = isArch && props.alignedDimensions.some(({ styleId }) => !styleId)
    const styleId = lacksStyle ? queueArchDimensionStyle(transaction).selId : undefined
    const styled = props.alignedDimensions.map((item) => ({ ...item, styleId: item.styleId ?? styleId }))
    const alignedDimensions = tiedItems(cmd, styled, picks)
    const chain = transaction.newEntity(ObjectNameEnum.ContinueDimension, {
      ...newEntityAttrs(drawing),
      ...(layerId && { layerId }),
      customedProps: { ...props, alignedDimensions },
    })
    // Needs the queued chain and the items with their ties, so it comes last.
    nameChain(transaction, chain, alignedDimensions)
  })
}

export default class ContinueDimensionCmd extends BaseCmd<NewChain> {
  override initJig(attrs: this['attrs']): ContinueDimensionJig {
    return new ContinueDimensionJig({ ...attrs, editionType: EditionType.BASIC })
  }
  override undo(): void {
    this.jig?.undo?.()
  }
  override onEnd(props?: NewChain): void {
    if (props) commitChain(this, 'ContinueDimensionCmd', props)
  }
}
