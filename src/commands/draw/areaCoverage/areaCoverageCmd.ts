/*
 * Runs the area coverage command and writes its result to the drawing. The jig creates a stage for
 * the chosen way, and the stage leaves its result in submitData before it reports its end. The
 * command then creates, changes and removes entities in a single commit, so that one undo takes it
 * all back.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Border } from '#database/entities/areaCoverage/areaCoverage.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { BaseChildStageJig } from '../../framework/stages/childStageJig.ts'
import { commitChanges, newEntityAttrs } from '../../framework/commitChanges.ts'
import { BorderStage, coveragesOf, OutlineStage, PolylineStage } from './areaCoverageStages.ts'

export interface AreaCoverageData {
  /** Records of new coverages. */
  attrs?: Record<string, unknown>[]
  /** For all coverages of the drawing. */
  border?: Border
  /** What the new coverages take the place of. */
  polylines?: DbEntity[]
}

/** Covers an area so that nothing beneath it is seen. */
export class AreaCoverageJig extends BaseChildStageJig<AreaCoverageData> {
  override onPrepare(): void {
    this.changeStage(this.subType)
  }

  override createChildStage(type: string): OutlineStage | PolylineStage | BorderStage {
    // Any other type, a missing one included, draws an outline.
    const Stage = type === 'polyline' ? PolylineStage : type === 'border' ? BorderStage : OutlineStage
    const stage = new Stage(this, this.view, this.intl, {
      // Reads submitData only when the stage ends, since it is not set before then.
      onEndStage: () => this.end(stage.submitData),
      onChangeStage: (next) => this.changeStage(next),
      onCancel: () => this.cancel(),
    })
    return stage
  }
}

export class AreaCoverageCmd extends BaseCmd<AreaCoverageData> {
  override initJig(attrs: this['attrs']) {
    // Set after the spread so that it wins over the given attributes; locked polylines can't be
    // picked and removed.
    return new AreaCoverageJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(data?: AreaCoverageData): void {
    if (!data) return
    const { attrs = [], border, polylines = [] } = data
    const { drawing } = this
    // Only coverages whose border really differs are touched; without a border choice the list
    // stays empty.
    const changed = border ? coveragesOf(drawing).filter(({ customedProps }) => customedProps.border !== border) : []
    void commitChanges(this, 'AreaCoverageCmd', [...changed, ...polylines], (transaction) => {
      // The record is spread last, so its values win over the defaults for new entities.
      for (const record of attrs)
        transaction.newEntity(ObjectNameEnum.AreaCoverage, { ...newEntityAttrs(drawing), ...record })
      for (const coverage of changed) {
        coverage.updateCustomedProps((props) => {
          if (border) props.border = border
        })
        transaction.updateEntity(coverage)
      }
      for (const polyline of polylines) transaction.destroyEntity(polyline)
    })
    // The selection may still hold polylines that the new coverages replace.
    drawing.selectSet.reset()
  }
}
