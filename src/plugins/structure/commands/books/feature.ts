/*
 * Registers the frame class, three commands, their dialogs and the tools that start them. Commands
 * and dialogs are given as import functions, so their modules load when first needed. Two of the
 * commands each serve two tools, told apart by subType.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { structureTool } from '../../menu/bar.ts'
import { StructureDlgKeyEnum } from '../../names.ts'
import { DbCalculationFileInfo } from '../../objects/frame/calculationFileInfo.ts'
import { messages } from './messages.ts'

/**
 * The subTypes below reach the commands as attrs.subType. The import compares its own with
 * 'merge', so the two spellings must agree; the book merge just asks whether there is one.
 */
export default feature({
  customClasses: [DbCalculationFileInfo],
  commands: [
    { name: 'calculationFileImport', keys: ['JSDR'], cmd: lazyCmd(() => import('./calculationFileImportCmd.ts')) },
    { name: 'calculationFileUpdate', keys: ['JSGX'], cmd: lazyCmd(() => import('./calculationFileUpdateCmd.ts')) },
    { name: 'computedBookMerge', keys: ['JSHB'], cmd: lazyCmd(() => import('./computedBookMergeCmd.ts')) },
  ],
  panels: {
    // These keys are the ones passed when a dialog is shown: this one by the import jig, the next
    // by selectDirectory.
    [StructureDlgKeyEnum.CALCULATION_FILE_IMPORT]: () => import('./ImportDialog.tsx'),
    // The copy dialog serves here for choosing a folder, as selectDirectory opens it with mode
    // 'select'.
    [StructureDlgKeyEnum.SELECT_DIRECTORY]: () => import('#ui/files/projects/CopyToDialog.tsx'),
  },
  tools: [
    structureTool('books', 'calculationFileImport', { leads: true }),
    structureTool('books', 'calculationFileImport', {
      ...{ subType: 'merge', key: 'CalculationFileMerge' },
      ...{ icon: 'calculationFileMerge', intlId: 'structure.calculationFile.merge' },
    }),
    structureTool('books', 'calculationFileUpdate'),
    structureTool('books', 'computedBookMerge'),
    structureTool('books', 'computedBookMerge', {
      ...{ subType: 'compare', key: 'ComputedBookCompare' },
      ...{ icon: 'computedBookCompare', intlId: 'structure.computedBookCompare' },
    }),
  ],
  icons: {
    calculationFileImport: 'M4 3.5h9l4 4V12M4 3.5v17h7M7 9h6M7 12.5h4M17.5 14v6.5M14.5 17.5l3 3 3-3',
    calculationFileMerge: 'M3.5 3.5h8v10h-8zM8 8h8v10M8 13.5V18h8M17.5 15.5v6M14.5 18.5h6',
    calculationFileUpdate: 'M4 3.5h9l4 4V10M4 3.5v17h6M7 9h6M20.5 16a4 4 0 1 0-1 3M20.5 13v3h-3',
    computedBookMerge: 'M3.5 4h6v7h-6zM14.5 4h6v7h-6zM6.5 11v3H12m5.5-3v3H12v3M8.5 17h7v4h-7z',
    computedBookCompare: 'M3.5 4h7v16h-7zM13.5 4h7v16h-7zM5.5 8h3M5.5 12h3M15.5 8h3M15.5 12h3M15.5 16h3',
  },
  messages,
})
