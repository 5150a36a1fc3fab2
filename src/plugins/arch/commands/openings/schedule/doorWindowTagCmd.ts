/*
 * Gives the chosen openings new tags, made from their size or from running numbers, or takes their
 * tags away. The jig gathers the openings and the numbering, which begins with the drawing's
 * number setting and can be switched by keyword. The command then does all its work in one commit:
 * it gets the running numbers for each prefix first, goes through the openings in reading order
 * and brings properties, tag texts and tag into line.
 */
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { AskJig, type Question } from '#commands/framework/stages/askJig.ts'
import { _VCH_DIM, queueTextStyle } from '#database/styles/textStyles.ts'
import { prefixOfType } from '../../../objects/opening/numbering.ts'
import { type DbCustomDoorWindow, isDbCustomDoorWindow } from '../../../objects/opening/opening.ts'
import { getNumberSetting } from '../../../shared/numberSetting.ts'
import { ArchCmd } from '../../shared/archCmd.ts'
import { freeNumbers, inReadingOrder } from '../newOpenings.ts'

type Numbering = 'SIZE' | 'ORDER' | 'NONE'

interface Numbered {
  openings: DbCustomDoorWindow[]
  numbering: Numbering
}

class DoorWindowTagJig extends AskJig<Numbered> {
  protected override readonly settings = ['numbering'] as const
  readonly questions: readonly Question<Numbered>[] = [
    {
      key: 'openings',
      kind: 'objects',
      // A function, so that the prompt can name the numbering that a keyword has just chosen.
      ask: () => this.text('arch.opening.selectToNumber', { numbering: `arch.opening.numbering.${this.numbering}` }),
      keywords: () => [this.keyword('S', 'SIZE'), this.keyword('O', 'ORDER'), this.keyword('R', 'NONE')],
      filter: isDbCustomDoorWindow,
      options: { canSelectAllByEnter: true },
    },
  ]

  /**
   * The first read copies the drawing's rule into the answers. From then on the answer counts, so
   * a choice made by keyword is not overwritten.
   */
  private get numbering(): Numbering {
    this.answers.numbering ??= getNumberSetting(this.drawing).properties.numberRule as Numbering
    return this.answers.numbering
  }
  private keyword(abbreviation: string, numbering: Numbering): Keyword {
    const handle = () => {
      this.answers.numbering = numbering
      this.askAgain()
    }
    return { intlId: `arch.opening.numbering.${numbering}`, abbreviation, handle }
  }
}

/** New numbers for openings, as the numbering setting has them, or none. */
export default class DoorWindowTagCmd extends ArchCmd<Numbered> {
  protected readonly label = 'DoorWindowTagCmd'

  override initJig(attrs: this['attrs']) {
    return new DoorWindowTagJig({ ...attrs, ableToEditLocked: false })
  }

  override onEnd(numbered?: Numbered): Promise<unknown> | undefined {
    // Openings destroyed since they were picked drop out; if none is left, nothing is committed.
    const openings = numbered?.openings.filter((opening) => !opening.isDestroyed()) ?? []
    if (!numbered || !openings.length) return undefined
    const { numbering } = numbered
    const { drawing } = this
    const children = openings.flatMap((opening) => opening.childEntities())
    return this.commit(
      (transaction) => {
        // Numbers for all prefixes are fetched before the first tag changes. Each list is asked
        // for as many as there are openings in all, enough even if they share one prefix: with
        // three of one prefix and two of another, both lists ask for five. An empty prefix gets an
        // empty list and so an empty tag.
        const running = new Map<string, string[]>()
        const prefixOf = ({ customedProps: { name, type } }: DbCustomDoorWindow) => prefixOfType(drawing, name, type)
        if (numbering === 'ORDER')
          for (const prefix of new Set(openings.map(prefixOf)))
            running.set(prefix, prefix ? freeNumbers(drawing, prefix, openings.length, new Set(openings)) : [])
        const textStyleId = queueTextStyle(transaction, _VCH_DIM).selId
        for (const opening of inReadingOrder(openings, ({ attrs }) => attrs.position)) {
          const prefixStr = prefixOf(opening)
          const tag =
            numbering === 'NONE'
              ? ''
              : numbering === 'ORDER'
                ? (running.get(prefixStr)?.shift() ?? '')
                : opening.setWidthHeightTag(prefixStr)
          const numberSettingParams = { prefixStr, numberOrder: numbering === 'ORDER' ? numbering : 'SIZE' } as const
          const customedProps = { ...opening.customedProps, numberSettingParams, isAutoTag: numbering !== 'NONE' }
          opening.replaceAttrs({ ...opening.attrs, customedProps })
          const [first, ...others] = opening.getTagTexts()
          // With a tag the first text stays in use and the surplus ones go; without a tag they all
          // go.
          const gone = tag ? others : [first, ...others].filter(Boolean)
          for (const text of gone) transaction.destroyEntity(text)
          // Destroyed texts must leave the list of children too, or the opening would still refer
          // to them.
          opening.setChildEntities(opening.childEntities().filter((child) => !gone.some((text) => text === child)))
          if (tag && !first) opening.addChildEntities([opening.createTag(tag, textStyleId, opening.attrs.layerId)])
          opening.setTag(tag)
          opening.adjustDoorWindowTag()
          transaction.updateEntity(opening)
        }
      },
      [...openings, ...children],
    )
  }
}
