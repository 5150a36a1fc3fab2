/*
 * Edits the data of a roughness symbol that is already placed. The jig takes that data out of the
 * symbol's custom properties as its params and offers the roughness fields and typed words for
 * changing them. When it ends, the command receives the params with the entity's id, looks the
 * symbol up again and stores the params in one commit.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { RoughnessData } from '#database/entities/roughness/geoRoughness.ts'
import { type DbMechSurfaceRoughness, isDbMechSurfaceRoughness } from '#database/entities/roughness/roughness.ts'
import { BaseCmd } from '../../framework/baseCmd.ts'
import { commitChanges } from '../../framework/commitChanges.ts'
import type { Keyword } from '../../framework/input/vocabulary.ts'
import { type EditedParams, EditParamsJig } from '../editParamsJig.ts'
import { roughnessFields, roughnessWords } from './roughnessFields.ts'

export class UpdateMechSurfaceRoughnessJig extends EditParamsJig<RoughnessData> {
  /** Whether it stands on a leader was decided when it was placed. */
  readonly fields = roughnessFields.filter(({ field }) => field !== 'isLeaderType')

  protected isMeant(entity: DbEntity): boolean {
    return isDbMechSurfaceRoughness(entity)
  }
  protected paramsOf(entity: DbEntity): RoughnessData {
    return (entity as DbMechSurfaceRoughness).customedProps.data
  }
  /**
   * Both levels are spread anew, so the record differs in `data` alone and the entity's own attrs
   * are not written to.
   */
  protected changed({ attrs }: DbEntity, data: RoughnessData): object {
    return { ...attrs, customedProps: { ...attrs.customedProps, data } }
  }
  protected override get words(): Keyword[] {
    return roughnessWords(
      this.params,
      (changes) => this.changeParams(changes),
      (question) => this.askFor(question),
    )
  }
}

export class UpdateMechSurfaceRoughnessCmd extends BaseCmd<EditedParams<RoughnessData>> {
  override initJig(attrs: this['attrs']): UpdateMechSurfaceRoughnessJig {
    return new UpdateMechSurfaceRoughnessJig(attrs)
  }
  override onEnd(edited?: EditedParams<RoughnessData>): void {
    const symbol = this.drawing.getObject(edited?.entityId)
    // Ending without a result leaves the symbol as it was, as does a symbol destroyed in the
    // meantime.
    if (!edited || !isDbMechSurfaceRoughness(symbol) || symbol.isDestroyed()) return
    void commitChanges(this, 'UpdateMechSurfaceRoughnessCmd', [symbol], (transaction) => {
      symbol.updateCustomedProps((props) => {
        // The clone keeps the stored data apart from the params object the jig worked on.
        props.data = structuredClone(edited.params)
      })
      transaction.updateEntity(symbol)
    })
  }
}
