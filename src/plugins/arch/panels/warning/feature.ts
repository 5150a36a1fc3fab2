/*
 * Registers the warning dialog behind a lazy import, with its title.
 */
import { feature } from '#common/feature.ts'

export default feature({
  panels: { ArchWarningDialog: () => import('./ArchWarningDialog.tsx') },
  messages: { 'noun.print.warning': { en: 'Warning', cn: '警告', tw: '警告', ru: 'Предупреждение' } },
})
