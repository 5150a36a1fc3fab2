/*
 * Registers two commands for surface roughness, one that creates a sign and one that edits it,
 * together with the texts that their jigs, panel fields and prompt words look up. Only creation
 * has a button; the editing command is marked internal and names surfaceRoughness in its spec as
 * the kind it edits.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * Kept as a function so that the import starts when the command is loaded and not when the feature
 * is registered. The module has a named export, which the loader below wraps as default, the shape
 * that a plain import of a default export would have.
 */
const create = () => import('./createRoughnessCmd.ts')
/**
 * Separate from the creating module, so loading one command does not by itself request the other.
 */
const update = () => import('./updateRoughnessCmd.ts')

/**
 * Many message keys are put together at run time and will not be found by searching for them
 * whole. The panel labels end in the field name, as in noun.surfaceRoughness.basicSymbol, and the
 * options end in the key of an enum member: MRR in the group basic gives
 * noun.surfaceRoughness.basic.MRR. Renaming a member or a group therefore means renaming its text
 * here. The text cmd.symbol.edit is the prompt of the general EditParamsJig, and
 * cmd.roughness.withLeader serves both as a prompt word and as the label of the switch in the
 * panel.
 */
export default feature({
  commands: [
    {
      name: 'createMechSurfaceRoughness',
      keys: ['ROUGH'],
      cmd: lazyCmd(async () => ({ default: (await create()).CreateMechSurfaceRoughnessCmd })),
    },
    {
      name: 'updateMechSurfaceRoughness',
      keys: ['ROUGHEDIT'],
      cmd: lazyCmd(async () => ({ default: (await update()).UpdateMechSurfaceRoughnessCmd })),
      spec: { edits: ['surfaceRoughness'] },
      internal: true,
    },
  ],
  tools: [{ place: 'annotate', order: 23, item: { action: { cmd: 'createMechSurfaceRoughness' } } }],
  icons: { createMechSurfaceRoughness: 'M4.500 12 8 18 15 5h6M4.500 12h7M3 18h18' },
  messages: {
    'cmd.createMechSurfaceRoughness': {
      en: 'Surface roughness',
      cn: '表面粗糙度',
      tw: '表面粗糙度',
      ru: 'Шероховатость поверхности',
    },
    'cmd.updateMechSurfaceRoughness': {
      en: 'Edit surface roughness',
      cn: '编辑表面粗糙度',
      tw: '編輯表面粗糙度',
      ru: 'Изменить шероховатость',
    },
    'cmd.roughness.value': {
      en: 'Enter the roughness',
      cn: '输入粗糙度值',
      tw: '輸入粗糙度值',
      ru: 'Введите шероховатость',
    },
    'cmd.roughness.withLeader': { en: 'With a leader', cn: '带引线', tw: '帶引線', ru: 'С выноской' },
    'cmd.roughness.onSurface': { en: 'On the surface', cn: '在表面上', tw: '在表面上', ru: 'На поверхности' },
    'cmd.symbol.edit': {
      en: 'Change the values; Enter applies them',
      cn: '修改参数，按回车应用',
      tw: '修改參數，按 Enter 套用',
      ru: 'Измените значения; Enter применяет их',
    },
    'noun.surfaceRoughness.basicSymbol': { en: 'Basic sign', cn: '基本符号', tw: '基本符號', ru: 'Основной знак' },
    'noun.surfaceRoughness.otherSymbol': { en: 'All around', cn: '附加符号', tw: '附加符號', ru: 'По контуру' },
    'noun.surfaceRoughness.textureSymbol': { en: 'Lay', cn: '纹理符号', tw: '紋理符號', ru: 'Направление неровностей' },
    'noun.surfaceRoughness.basic.NORMAL': { en: 'Any process', cn: '任意工艺', tw: '任意製程', ru: 'Любая обработка' },
    'noun.surfaceRoughness.basic.MRR': {
      en: 'Material removed',
      cn: '去除材料',
      tw: '去除材料',
      ru: 'С удалением материала',
    },
    'noun.surfaceRoughness.basic.NRM': {
      en: 'No material removed',
      cn: '不去除材料',
      tw: '不去除材料',
      ru: 'Без удаления материала',
    },
    'noun.surfaceRoughness.other.NONE': { en: 'No', cn: '无', tw: '無', ru: 'Нет' },
    'noun.surfaceRoughness.other.CIRCLE': { en: 'Yes', cn: '全周', tw: '全周', ru: 'Да' },
    'noun.surfaceRoughness.texture.None': { en: 'None', cn: '无', tw: '無', ru: 'Нет' },
    'noun.surfaceRoughness.texture.Parallel': { en: 'Parallel', cn: '平行', tw: '平行', ru: 'Параллельное' },
    'noun.surfaceRoughness.texture.Vertical': { en: 'Square', cn: '垂直', tw: '垂直', ru: 'Перпендикулярное' },
    'noun.surfaceRoughness.texture.Angle': { en: 'Crossed', cn: '交叉', tw: '交叉', ru: 'Перекрещивающееся' },
    'noun.surfaceRoughness.texture.Multi': { en: 'Any', cn: '多方向', tw: '多方向', ru: 'Произвольное' },
    'noun.surfaceRoughness.texture.Annular': { en: 'Circular', cn: '同心圆', tw: '同心圓', ru: 'Кругообразное' },
    'noun.surfaceRoughness.texture.Mirror': { en: 'Radial', cn: '放射状', tw: '放射狀', ru: 'Радиальное' },
    'noun.surfaceRoughness.texture.Bulge': { en: 'Dotted', cn: '颗粒状', tw: '顆粒狀', ru: 'Точечное' },
  },
})
