import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { toolItem } from '#common/program/bars.ts'
import type { DbUser } from '#common/user.ts'
import type { RibbonTab } from '../bars/ribbon.ts'

/** The tool belongs to one organisation, which the site names in its settings. */
export function offerBatchProcessing(
  { appSetting, intl }: Pick<VelmoraApp, 'appSetting' | 'intl'>,
  { organization }: Pick<DbUser, 'organization'>,
  tabs: readonly unknown[],
): void {
  const wanted = appSetting.batchProcessingOrganization
  if (!wanted || organization?.name !== wanted) return
  const tool = toolItem({
    intlId: 'menu.leftBar.filesBatchProcessing',
    action: { cmd: 'filesBatchProcessing', subType: 'vertical' },
    iconSize: 24,
  })
  // Whoever only reads has no such tab.
  const home = (tabs as readonly RibbonTab[]).find(({ key }) => key === 'home')
  home?.configData.push({
    regionName: intl.formatMessage({ id: 'menu.leftBar.batchProcessing' }),
    isAdaptive: false,
    firstDisplayItems: { children: [tool] },
    otherHideItems: { children: [] },
  })
}
