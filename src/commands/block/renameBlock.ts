/*
 * Gives a new name either to a block itself or to a copy made for the selected insertions.
 * `RenameBlockJig` gathers insertions of one block, a name and the `renameExtract` flag, which its
 * keyword flips. `RenameBlockCmd.onEnd` then tests these answers again and commits the change.
 * Both classes use `renamedBy` to tell the name check which block is being renamed, or that there
 * is none because a copy is wanted.
 */
import { isDbBlockReference, type DbBlockReference } from '#database/entities/block/reference.ts'
import { createDbExtractInTransaction } from '#database/entities/block/create.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges } from '../framework/commitChanges.ts'
import { AskJig, type Question } from '../framework/stages/askJig.ts'
import { freeBlockName, refuseNewBlockName } from './blockNames.ts'

export interface Renaming {
  /** Insertions of one block. */
  selectBlocks: DbBlockReference[]
  blockName: string
  /** False makes a copy of the block for these insertions, and the others keep theirs. */
  renameExtract?: boolean
}

/**
 * The type test comes first because the later ones read fields of a reference, and `extractId` is
 * tested before `extract()` is called.
 */
const isNamedBlock = (entity: DbEntity): entity is DbBlockReference =>
  isDbBlockReference(entity) &&
  Boolean(entity.attrs.extractId) &&
  !entity.attrs.isXref &&
  !entity.extract().attrs.anonymous

const blockOf = ({ selectBlocks }: Partial<Renaming>) => selectBlocks?.[0]?.extract() as DbExtract | undefined

/** The block that gets the name itself; a copy needs one that is free. */
const renamedBy = (renaming: Partial<Renaming>) => (renaming.renameExtract === false ? undefined : blockOf(renaming))

export class RenameBlockJig extends AskJig<Renaming> {
  readonly questions: readonly Question<Renaming>[] = [
    {
      key: 'selectBlocks',
      kind: 'objects',
      ask: 'cmd.renameBlock.select',
      takesSelected: true,
      filter: (entity) => isNamedBlock(entity) && this.isOfOneBlock(entity),
    },
    {
      key: 'blockName',
      kind: 'text',
      ask: 'cmd.renameBlock.name',
      // For a copy the present name is already taken by the block, so a free one is made from it;
      // a rename offers the present name as it is.
      proposal: (answers) => {
        const name = blockOf(answers)?.attrs.name
        return name && !answers.renameExtract ? freeBlockName(this.drawing, name) : name
      },
      refuse: (name: string, answers) => refuseNewBlockName(this.drawing, name, renamedBy(answers)),
      // The label names the mode that a switch would lead to, not the current one.
      keywords: () => [
        {
          intlId: this.answers.renameExtract ? 'cmd.renameBlock.copy' : 'cmd.renameBlock.all',
          abbreviation: 'CO',
          // Label, proposal and refusal all depend on the flag, so the question is put again after
          // it flips.
          handle: () => {
            this.answers.renameExtract = !this.answers.renameExtract
            this.askAgain()
          },
        },
      ],
    },
  ]

  /** The first one that is selected says which block is meant. */
  private isOfOneBlock({ attrs }: DbEntity): boolean {
    // As long as no named block is selected, an insertion of any named block will do.
    const [first] = this.drawing.selectSet.data.filter(isNamedBlock)
    return !first || first.attrs.extractId === attrs.extractId
  }

  protected override readonly settings = ['renameExtract'] as const
  override answers: Partial<Renaming> = { renameExtract: true }
}

export class RenameBlockCmd extends BaseCmd<Renaming> {
  override resetSelectSetIfExceedLimit = false

  override initJig(attrs: this['attrs']) {
    return new RenameBlockJig(attrs)
  }

  override onEnd(data?: Renaming): void {
    const { drawing } = this
    // Insertions destroyed since they were selected are dropped; if none is left, nothing is
    // committed.
    const references = data?.selectBlocks?.filter((reference) => !reference.isDestroyed()) ?? []
    const [first] = references
    // `every` is true for an empty list, so `first` has to be tested as well.
    if (!data || !first || !references.every(({ attrs }) => attrs.extractId === first.attrs.extractId)) return
    const block = first.extract() as DbExtract
    const blockName = data.blockName.trim()
    // The name is tested in its trimmed form, the one that gets stored, and against the insertions
    // that are left.
    if (refuseNewBlockName(drawing, blockName, renamedBy({ ...data, selectBlocks: references }))) return
    drawing.selectSet.reset()
    // A copy changes the references, a rename the block alone.
    const models = data.renameExtract === false ? references : [block]
    void commitChanges(this, 'RenameBlockCmd', models, (transaction) => {
      if (data.renameExtract !== false) {
        block.updateAttrs((draft) => {
          draft.name = blockName
        })
        transaction.updateExtract(block)
        return
      }
      const { extract } = createDbExtractInTransaction(
        transaction,
        {
          blockName,
          basePoint: { x: 0, y: 0 },
          entities: [...block.entities()],
          actionAfterCreation: 'add',
          units: block.attrs.units,
        },
        drawing,
      )
      // Texts to fill in that stand in the record alone.
      extract.replaceAttrs({ ...extract.attrs, annos: structuredClone(block.attrs.annos) }, true)
      // With two of five insertions selected, these two get the new `extractId` and the other
      // three keep the old one. The id in the record and the linked extract are set together so
      // that they agree.
      for (const reference of references) {
        reference.replaceAttrs({ ...reference.attrs, extractId: extract.selId })
        reference.setExtract(extract)
        transaction.updateEntity(reference)
      }
    })
  }
}
