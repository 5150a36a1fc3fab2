import { feature } from '#common/feature.ts'
import { DbDoorWindow } from './blockOpening.ts'
import { DbCustomDoorWindow } from './opening.ts'

export default feature({
  customClasses: [DbCustomDoorWindow, DbDoorWindow],
  messages: {
    'kind.customDoorWindow': { en: 'Opening', cn: '门窗', tw: '門窗', ru: 'Проём' },
    'kind.doorWindow': { en: 'Door or window', cn: '门窗图块', tw: '門窗圖塊', ru: 'Дверь или окно' },
    'arch.doorWindow.width': { en: 'Width', cn: '宽度', tw: '寬度', ru: 'Ширина' },
    'arch.doorWindow.height': { en: 'Height', cn: '高度', tw: '高度', ru: 'Высота' },
    'arch.doorWindow.thresholdHeight': { en: 'Threshold height', cn: '门槛高', tw: '門檻高', ru: 'Высота порога' },
    'arch.doorWindow.sillHeight': { en: 'Sill height', cn: '窗台高', tw: '窗台高', ru: 'Высота подоконника' },
    'arch.doorWindow.bottomHeight': { en: 'Height of the lower edge', cn: '底高', tw: '底高', ru: 'Высота низа' },
    'arch.doorWindow.number': { en: 'Number', cn: '编号', tw: '編號', ru: 'Номер' },
    'arch.doorWindow.hideNumber': { en: 'Hide the number', cn: '隐藏编号', tw: '隱藏編號', ru: 'Скрыть номер' },
  },
})
