/*
 * Places standpipes on water plans by filling in what the shared command and jig leave open. While
 * drawing, the jig asks for the code and look of a system and for its first number. The command
 * then supplies layers and a text style from the pipeline settings, queuing what it needs in the
 * transaction it is given.
 */
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { queueTextStyle } from '#database/styles/textStyles.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { IsWall, WallBeside } from '#plugins/shared/placing/besideWalls.ts'
import { nextStandpipeNumber } from '#plugins/shared/standpipe/finding.ts'
import { StandpipeCmd, type StandpipeLooks } from '#plugins/shared/standpipe/standpipeCmd.ts'
import { StandpipeJig, type StandpipeSetting } from '#plugins/shared/standpipe/standpipeJig.ts'
import { DbWall } from '../../../arch/objects/wall/wall.ts'
import { WaterType } from '../../names.ts'
import { standpipeLook } from '../../objects/standpipe/look.ts'
import { DimensionCategories, PipelineLayerCategories } from '../../settings/kinds.ts'
import { pipelineLayerId } from '../../../shared/settings/settingLayers.ts'
import {
  getPipelineLayer,
  getPipelineProps,
  getTextStyleByType,
  textStyleValues,
} from '../../settings/pipelineSetting.ts'
import { standpipeFields } from './standpipeFields.ts'

class WsdStandpipeJig extends StandpipeJig {
  readonly fields = standpipeFields
  protected override readonly panelKey: string = 'waterPanel'
  protected readonly standpipeType = WaterType.WSD_STANDPIPE
  /**
   * A type guard, so code that gets a true answer may treat the entity as a wall to stand beside.
   */
  protected readonly isWall: IsWall = (entity: DbEntity): entity is WallBeside => entity instanceof DbWall

  protected getSettingByPipeType(pipeType: string): StandpipeSetting {
    // A system without props gets an empty code instead of undefined. For 污水 the label begins with
    // WL.
    const { dimCode = '' } = getPipelineProps(pipeType, this.drawing) ?? {}
    return { dimCode, look: standpipeLook(pipeType, this.drawing) }
  }
  protected firstNumber(pipeType: string): string {
    // Counted in this drawing, by standpipe type and system together, so systems don't use up each
    // other's numbers.
    return nextStandpipeNumber(this.drawing, { standpipeType: this.standpipeType, system: pipeType })
  }
}

export default class WsdStandpipeCmd extends StandpipeCmd {
  protected readonly standpipeType = WaterType.WSD_STANDPIPE

  override initJig(attrs: this['attrs']) {
    return new WsdStandpipeJig(attrs)
  }
  protected looksOf(pipeType: string, transaction: BatchRequestTransaction): StandpipeLooks {
    const { drawing } = this
    // Gives undefined when the settings have no such layer for the system, and then queues
    // nothing.
    const layerIn = (group: string) => {
      const record = getPipelineLayer(group, pipeType, drawing)
      return record && pipelineLayerId(record, transaction)
    }
    const style = getTextStyleByType(DimensionCategories.STANDPIPE_DIMENSION, drawing)
    return {
      layerId: layerIn(PipelineLayerCategories.STANDPIPE),
      labelLayerId: layerIn(PipelineLayerCategories.DIMENSION),
      textStyleId: style && queueTextStyle(transaction, textStyleValues(style)).selId,
    }
  }
}
