/*
 * Registers the commands that insert and edit a hatch, with their keys, tools, icons and messages.
 * The command classes sit behind dynamic imports, so importing this module does not by itself load
 * them. The messages are quoted by id elsewhere, for instance when a boundary turns out to be
 * open, so an id and its users must change together.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'

/**
 * The import function for 'hatchEdit' resolves to a module whose default export is the command
 * class. The edits list in its spec names the same entity type that its jig accepts in a
 * selection. The text of 'noun.point.pick' is no message of its own: the editing stage puts it in
 * the place of A in 'cmd.select.A', so its wording has to fit into that sentence in each language.
 */
export default feature({
  commands: [
    { name: 'insertHatch', keys: ['H'], cmd: lazyCmd(() => import('./insertHatchCmd.ts')) },
    {
      name: 'hatchEdit',
      keys: ['HE'],
      cmd: lazyCmd(() => import('./hatchEditCmd.ts')),
      spec: { edits: [ObjectNameEnum.Hatch] },
    },
  ],
  tools: [
    { place: 'home.draw', order: 9, item: { action: { cmd: 'insertHatch' } } },
    { place: 'home.modify', order: 30, item: { action: { cmd: 'hatchEdit' } } },
  ],
  icons: {
    insertHatch: 'M4 4h16v16H4zM4 12l8-8M4 20 20 4M12 20l8-8',
    hatchEdit: 'M10.5 20H4V4h16v5M4 12l8-8M4 19 19 4M13.5 20.5l.5-3 5-5 2 2-5 5z',
  },
  messages: {
    'cmd.insertHatch': { en: 'Hatch', cn: '图案填充', tw: '填充線', ru: 'Штриховка' },
    'cmd.hatchEdit': { en: 'Edit hatch', cn: '编辑图案填充', tw: '編輯填充線', ru: 'Изменить штриховку' },
    'cmd.hatch.internalPoints': {
      en: 'Pick a point inside',
      cn: '拾取内部点',
      tw: '點選內部點',
      ru: 'Укажите точку внутри области',
    },
    'cmd.hatch.origin': { en: 'Origin', cn: '原点', tw: '原點', ru: 'Начало' },
    'noun.point.pick': {
      en: 'the point where the pattern begins',
      cn: '图案原点',
      tw: '圖案原點',
      ru: 'точку начала образца',
    },
    'cmd.hatch.changeInPanel': {
      en: 'Change the hatch in the panel, Enter when done',
      cn: '在面板中修改填充，完成后按回车',
      tw: '在面板中修改填充線，完成後按 Enter',
      ru: 'Измените штриховку на панели и нажмите Enter',
    },
    'cmd.hatch.notClosed': {
      en: 'The boundary is open where the circles are.',
      cn: '边界在圆圈处未闭合。',
      tw: '邊界在圓圈處未閉合。',
      ru: 'Граница не замкнута там, где круги.',
    },
    'cmd.hatch.noBoundary': {
      en: 'No closed boundary lies round this point in the view.',
      cn: '视图中没有包围该点的闭合边界。',
      tw: '檢視中沒有包圍該點的閉合邊界。',
      ru: 'На экране нет замкнутой границы вокруг этой точки.',
    },
    'cmd.hatch.tooWide': {
      en: 'No line of the pattern falls into this region. Choose a smaller scale.',
      cn: '该区域内没有图案线条，请减小比例。',
      tw: '該區域內沒有圖案線條，請減小比例。',
      ru: 'Ни одна линия образца не попадает в эту область. Уменьшите масштаб.',
    },
    'cmd.hatch.filledAlready': {
      en: 'This region is filled like that already.',
      cn: '该区域已有相同的填充。',
      tw: '該區域已有相同的填充線。',
      ru: 'Эта область уже так заштрихована.',
    },
    'cmd.hatch.tooManyEntitiesCurrentArea': {
      en: 'There is too much in the view to look for a boundary. Zoom in.',
      cn: '当前视图中的对象过多，请放大后再试。',
      tw: '目前檢視中的物件過多，請放大後再試。',
      ru: 'На экране слишком много объектов. Увеличьте масштаб.',
    },
  },
})
