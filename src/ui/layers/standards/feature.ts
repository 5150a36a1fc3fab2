import { feature } from '#common/feature.ts'

/** The command is with those that change layers by picking. */
export default feature({
  panels: { mechanical_layer_manager: () => import('./LayerStandards.tsx') },
  messages: {
    'step.setCurrentLayerStandard': {
      en: 'Choose a layer standard',
      cn: '选择图层标准',
      tw: '選擇圖層標準',
      ru: 'Выбрать стандарт слоёв',
    },
    'arch.layerManager.whetherSave': {
      en: 'Save the changes of this standard?',
      cn: '是否保存对该标准的修改？',
      tw: '是否儲存對此標準的變更？',
      ru: 'Сохранить изменения этого стандарта?',
    },
    'layerStandard.new': {
      en: 'New layer standard',
      cn: '新建图层标准',
      tw: '新增圖層標準',
      ru: 'Новый стандарт слоёв',
    },
    'layerStandard.copy': { en: 'Copy', cn: '复制', tw: '複製', ru: 'Копировать' },
    'layerStandard.reset': {
      en: 'As the system standard',
      cn: '恢复为系统标准',
      tw: '還原為系統標準',
      ru: 'Как системный стандарт',
    },
    'layerStandard.locked': {
      en: 'Cannot be changed. A copy can.',
      cn: '不可修改，可复制后修改。',
      tw: '不可修改，可複製後修改。',
      ru: 'Изменить нельзя, но можно изменить копию.',
    },
    'layerStandard.funcName': { en: 'Purpose', cn: '功能', tw: '功能', ru: 'Назначение' },
  },
})
