/*
 * Registers the two commands for title blocks, one that fills in their texts and one that exports
 * sheets as a PDF, with their shortcut keys, dialog, toolbar entries, icons and messages. The
 * command modules and the panel sit behind import functions, so they are loaded when those are
 * called and not together with this registration. The name of a command ties the parts together:
 * toolbar entries, icons and the messages that begin with "cmd." repeat it. The init step binds
 * the command modifyLabel to the panel registered as TITLE_LABEL_PANEL.
 */
import { feature, lazyCmd } from '#common/feature.ts'
import { bindDialog } from '#ui/kit/dialogs/bindDialog.ts'

/**
 * Makes an entry that carries just the name of a command. Any string is accepted, so the type
 * checker does not notice a name that differs from the registered one. Each call returns a new
 * object, which lets the layout toolbar add an iconSize to its own entry without changing the one
 * in the group.
 */
const tool = (cmd: string) => ({ action: { cmd } })

/**
 * Rename a command in all its places at once: modifyLabel stands in the command list, the dialog
 * binding, the group icon, the toolbar entries, the icons and the messages. Message keys are plain
 * strings too; the PDF command looks up those under "arch.pdf." by name. Each message has its text
 * in the four languages en, cn, tw and ru, so a new one needs all four. Only the PDF command is
 * marked read: it produces a download and commits nothing to the drawing.
 */
export default feature({
  commands: [
    { name: 'modifyLabel', keys: ['TQ'], cmd: lazyCmd(() => import('./modifyLabelCmd.ts')) },
    { name: 'CONTINUOUS_PDF', keys: ['LXP'], cmd: lazyCmd(() => import('./continuousPdfCmd.ts')), read: true },
  ],
  panels: { TITLE_LABEL_PANEL: () => import('../../panels/texts/TitleLabelPanel.tsx') },
  init: bindDialog('modifyLabel', 'TITLE_LABEL_PANEL'),
  tools: [
    {
      place: 'left.arch',
      order: 12,
      leads: true,
      item: {
        ...{ type: 'GROUP', key: 'titleBlocks', icon: 'modifyLabel', intlId: 'arch.titleBlocks' },
        children: [tool('modifyLabel'), tool('CONTINUOUS_PDF')],
      },
    },
    { place: 'layout', order: 23, item: tool('modifyLabel') },
    { place: 'layout', order: 24, item: { ...tool('CONTINUOUS_PDF'), iconSize: 24 } },
  ],
  icons: {
    modifyLabel: 'M3 4h18v16H3zM10 14h11M10 14v6M13 17h5M6 7.5h7',
    CONTINUOUS_PDF: 'M6 3.5h8l4 4v9H6zM14 3.5v4h4M3 7v13.5h12M12 10v4M10 12.5l2 2 2-2',
  },
  messages: {
    'arch.titleBlocks': { en: 'Title blocks', cn: '图框图签', tw: '圖框圖籤', ru: 'Основные надписи' },
    'cmd.modifyLabel': { en: 'Fill title blocks', cn: '批量修改图签', tw: '批次修改圖籤', ru: 'Заполнить надписи' },
    'cmd.modifyLabel.help': {
      en: 'Fills the texts of many title blocks at once and numbers the sheets.',
      cn: '一次填写多个图框的图签，并连续编号。',
      tw: '一次填寫多個圖框的圖籤，並連續編號。',
      ru: 'Заполняет надписи многих листов сразу и нумерует их.',
    },
    'cmd.CONTINUOUS_PDF': { en: 'Sheets as one PDF', cn: '连续打印 PDF', tw: '連續列印 PDF', ru: 'Листы одним PDF' },
    'arch.label.fillIn': {
      en: 'Select title blocks in the panel or there, and fill in their texts',
      cn: '在面板中选择图框并填写图签',
      tw: '在面板中選擇圖框並填寫圖籤',
      ru: 'Выберите листы на панели и заполните надписи',
    },
    'arch.label.none': {
      en: 'There is no title block in the drawing',
      cn: '图纸中没有图框',
      tw: '圖面中沒有圖框',
      ru: 'На чертеже нет рамок',
    },
    'arch.label.kind': { en: 'Kind of title block', cn: '图框类型', tw: '圖框類型', ru: 'Вид рамки' },
    'arch.label.all': { en: 'All of them', cn: '全部', tw: '全部', ru: 'Все' },
    'arch.label.frames': { en: 'Title blocks', cn: '图框', tw: '圖框', ru: 'Рамки' },
    'arch.label.rule': { en: 'Sheet numbers', cn: '图号规则', tw: '圖號規則', ru: 'Номера листов' },
    'arch.label.rule.keep': { en: 'Stay', cn: '保持不变', tw: '保持不變', ru: 'Не менять' },
    'arch.label.rule.increment': { en: 'Count up', cn: '递增', tw: '遞增', ru: 'По возрастанию' },
    'arch.label.rule.decrease': { en: 'Count down', cn: '递减', tw: '遞減', ru: 'По убыванию' },
    'arch.label.rule.same': { en: 'All the same', cn: '相同', tw: '相同', ru: 'Одинаковые' },
    'arch.label.prefix': { en: 'Begin with', cn: '前缀', tw: '前綴', ru: 'Начало' },
    'arch.label.link': { en: 'Data of the project', cn: '关联项目信息', tw: '關聯專案資訊', ru: 'Данные проекта' },
    'arch.label.byList': { en: 'as listed', cn: '按列表', tw: '按列表', ru: 'по списку' },
    'arch.label.differs': { en: 'differs', cn: '多种', tw: '多種', ru: 'разные' },
    'arch.label.fill': { en: 'Fill in', cn: '填写', tw: '填寫', ru: 'Заполнить' },
    'arch.label.thereIsAlreadyContentInCurrentLabelWouldYouLikeReplaceDirectly': {
      en: 'The title blocks have texts already. Replace them',
      cn: '当前图签已有内容，是否直接替换',
      tw: '目前圖籤已有內容，是否直接取代',
      ru: 'В надписях уже есть тексты. Заменить их',
    },
    'arch.project.info': { en: 'Data of the project', cn: '项目信息', tw: '專案資訊', ru: 'Данные проекта' },
    'arch.project.name': { en: 'Project', cn: '项目名称', tw: '專案名稱', ru: 'Проект' },
    'arch.project.number': { en: 'Project number', cn: '项目编号', tw: '專案編號', ru: 'Номер проекта' },
    'arch.project.constructionUnit': { en: 'Client', cn: '建设单位', tw: '建設單位', ru: 'Заказчик' },
    'arch.project.type': { en: 'Kind of project', cn: '项目类型', tw: '專案類型', ru: 'Вид проекта' },
    'arch.project.ownerLiaisonPerson': {
      en: 'Contact of the client',
      cn: '业主联系人',
      tw: '業主聯絡人',
      ru: 'Контактное лицо',
    },
    'arch.project.contactNumber': { en: 'Telephone', cn: '联系电话', tw: '聯絡電話', ru: 'Телефон' },
    'arch.project.address': { en: 'Address', cn: '项目地址', tw: '專案地址', ru: 'Адрес' },
    'arch.pdf.paper': { en: 'Paper', cn: '图纸尺寸', tw: '圖紙尺寸', ru: 'Бумага' },
    'arch.pdf.ownPaper': { en: 'Of each title block', cn: '按图框', tw: '按圖框', ru: 'По рамке' },
    'arch.pdf.fileName': { en: 'File', cn: '文件名', tw: '檔名', ru: 'Файл' },
    'arch.pdf.select': {
      en: 'Select title blocks or rectangles, then press Enter; Enter alone takes all title blocks',
      cn: '选择图框或矩形后按 Enter，直接按 Enter 打印全部图框',
      tw: '選擇圖框或矩形後按 Enter，直接按 Enter 列印全部圖框',
      ru: 'Выберите рамки или прямоугольники и нажмите Enter; без выбора — все рамки',
    },
    'arch.pdf.none': {
      en: 'There is no title block to print',
      cn: '没有可打印的图框',
      tw: '沒有可列印的圖框',
      ru: 'Нет рамок для печати',
    },
  },
})
