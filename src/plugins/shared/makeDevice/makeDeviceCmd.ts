import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { tell } from '#common/program/notify.ts'
import { DbUser } from '#common/user.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { Major } from '#database/library/symbolLibrary.ts'
import { mergeBboxArray } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { rotateVector, transform } from '#geometry/base/vec.ts'
import { deviceShapes, intoDevice } from './deviceRecord.ts'
import type { DeviceWords, MakeDeviceInputs } from './MakeDeviceDialog.tsx'
import { type DeviceKind, majorOf } from './majors.ts'

interface Picked {
  entities: DbEntity[]
  basePoint: Point
}

/** Disciplines whose symbols are kept in the size that they have on paper. */
const SCALES: Partial<Record<Major, number>> = { electric: 1 / 500 }

/** Along the axes of whoever picks them. */
function lowerLeft(entities: readonly DbEntity[] = [], angle: number): Point {
  const seen = angle ? deviceShapes(entities, intoDevice({ x: 0, y: 0 }, 1, angle)) : entities
  const { minX, minY } = mergeBboxArray(seen.map((entity) => entity.bbox()))
  return rotateVector({ x: minX, y: minY }, angle)
}

class MakeDeviceJig extends AskJig<Picked> {
  readonly questions: readonly Question<Picked>[] = [
    {
      key: 'entities',
      kind: 'objects',
      ask: 'archElectrical.makeDevice.selectEntitiesToMadeBlock',
      takesSelected: true,
    },
    {
      key: 'basePoint',
      kind: 'point',
      ask: 'cmd.block.enterBlockB',
      proposal: ({ entities }) => lowerLeft(entities, this.view.coordinate.currentAngle),
    },
  ]

  override onPrepare(): void {
    if (DbUser.instance.isLogin()) super.onPrepare()
    else {
      tell('archElectrical.message.notLogin', {}, 'warning')
      this.cancel()
    }
  }
}

/**
 * Makes a symbol of one's own library out of objects, which stay as they are. `subType` says for which discipline,
 * `kind` what it is at first, and `next` which command goes on when it is made.
 */
export default class MakeDeviceCmd extends BaseCmd<Picked> {
  override initJig(attrs: this['attrs']) {
    return new MakeDeviceJig(attrs)
  }

  protected get major(): Major {
    return majorOf(this.attrs.subType)
  }
  /** What it may be, where panels look for their own kind alone. */
  protected get kinds(): readonly DeviceKind[] | undefined {
    return undefined
  }

  override onEnd(picked?: Picked): void {
    // A colleague may have erased some of it meanwhile.
    const entities = picked?.entities.filter((entity) => !entity.isDestroyed())
    if (!picked || !entities?.length) return
    const { drawing, editor, major, kinds } = this
    const scale = SCALES[major] ?? 1
    const toDevice = intoDevice(picked.basePoint, scale, this.view.coordinate.currentAngle)
    const shapes = deviceShapes(entities, toDevice)
    const show = (inputs: MakeDeviceInputs) =>
      editor.dialogs?.showDialog('makeDevice', inputs, (event, answer?: DeviceWords | string) => {
        if (event !== 'closed') return
        if (typeof answer !== 'object') {
          if (answer && this.attrs.next) editor.triggerCmd(this.attrs.next)
          return
        }
        // Places are picked in the drawing, and the dialog comes back with what was typed.
        const picked = (connections = inputs.connections) => show({ ...inputs, words: answer, connections })
        editor.triggerCmd('deviceConnections', { picked: (places?: Point[]) => picked(places?.map(inDevice)) })
      })
    const inDevice = (place: Point) => transform(place, toDevice)
    show({ drawing, shapes, major, kinds, words: { type: this.attrs.kind } })
  }
}
