/*
 * Puts images into clip mode and takes them out again. Both commands share one abstract base: a
 * jig collects images, and on ending the base keeps those whose state has to change, changes them
 * in one commit and selects the images again. The subclasses supply the commit name, the test for
 * which images are meant and the change itself, so selection and commit are handled in one place.
 */
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type DbImage, isDbImage } from '#database/entities/image/image.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'

interface Images {
  images: DbImage[]
}

/**
 * The type test comes first, since the filter is handed entities of any kind and isClipped is
 * asked of images here.
 */
const isClipped = (entity: DbEntity) => isDbImage(entity) && entity.isClipped()

export class ClipImageJig extends AskJig<Images> {
  readonly questions: readonly Question<Images>[] = [
    { key: 'images', kind: 'objects', ask: 'cmd.image.selectImage', filter: isDbImage, takesSelected: true },
  ]
}

export class ExitClipImageJig extends AskJig<Images> {
  readonly questions: readonly Question<Images>[] = [
    { key: 'images', kind: 'objects', ask: 'help.selectSomeObjects', filter: isClipped, takesSelected: true },
  ]
}

abstract class ClipModeCmd extends BaseCmd<Images> {
  abstract readonly commitName: string
  abstract isMeant(image: DbImage): boolean
  abstract change(image: DbImage): void

  override onEnd(data?: Images): void {
    if (!data?.images) return
    const { selectSet } = this.drawing
    // An image may have been destroyed between the picking and the end of the command.
    const images = data.images.filter((image) => !image.isDestroyed())
    // An image already in the wanted state stays out of the commit, but it is still selected again
    // below.
    const changed = images.filter((image) => this.isMeant(image))
    // The selection is emptied before the change and refilled after it, so the images are selected
    // afresh in their new state.
    selectSet.reset()
    void commitChanges(this, this.commitName, changed, (transaction) => {
      for (const image of changed) {
        this.change(image)
        transaction.updateEntity(image)
      }
    })
    // Their grips clip them now.
    selectSet.addEntities(images)
  }
}

export class ClipImageCmd extends ClipModeCmd {
  readonly commitName = 'ClipImageCmd'
  override initJig(attrs: this['attrs']) {
    return new ClipImageJig({ ...attrs, ableToEditLocked: false })
  }
  isMeant = (image: DbImage) => !image.isClipped()
  change = (image: DbImage) => image.enterClipMode()
}

export class ExitClipImageCmd extends ClipModeCmd {
  readonly commitName = 'ExitClipImageCmd'
  override initJig(attrs: this['attrs']) {
    return new ExitClipImageJig({ ...attrs, ableToEditLocked: false })
  }
  isMeant = (image: DbImage) => image.isClipped()
  change = (image: DbImage) => image.exitClipStatus()
}
