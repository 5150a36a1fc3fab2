/*
 * Registers the approvals with the program: two panels, a button for the bars, an icon and the
 * texts in four languages. Panels and button are given as functions that call `import()`, so
 * nothing here loads their code until a loader is called. The panel keys come from keys.ts, so
 * whoever opens a panel needs that small file and not the dialogs. Two entries are added to the
 * type of the page state as well.
 */
import { feature } from '#common/feature.ts'
import { APPROVAL_PANEL, START_APPROVAL } from './keys.ts'

/**
 * Merges into the existing interface at compile time only; nothing here gives either entry a value
 * at run time.
 */
declare module '../kit/state/pageState.ts' {
  interface PageStates {
    approvalPanelVisible: boolean
    /** Approvals that wait for the user. */
    todoApprovalCount: number
  }
}

/**
 * Under `noun.approval.filter.` and `noun.approval.sort.` the last part of a key equals a value of
 * `FilterType` or `SortType` in records.ts, such as `pending` or `user`.
 */
export default feature({
  panels: {
    [APPROVAL_PANEL]: () => import('./ApprovalPanel.tsx'),
    // The constant holds 'START_APPROVE', and keys.ts types this panel's inputs under that
    // literal, so the two must change together.
    [START_APPROVAL]: () => import('./StartApprovalDialog.tsx'),
  },
  barComponents: { ApprovalButton: () => import('./ApprovalButton.tsx') },
  icons: { approval: 'M9 13c1-3-1-4-1-6a4 4 0 0 1 8 0c0 2-2 3-1 6M5 13h14v4H5zM5 20.5h14' },
  messages: {
    'noun.approval.approval': { en: 'Approvals', cn: '审批', tw: '審批', ru: 'Согласования' },
    'noun.approval.approvalPanel': { en: 'Approvals', cn: '审批面板', tw: '審批面板', ru: 'Согласования' },
    'noun.approval.agreed': { en: 'Approved', cn: '已同意', tw: '已同意', ru: 'Согласовано' },
    'noun.approval.refused': { en: 'Refused', cn: '已拒绝', tw: '已拒絕', ru: 'Отклонено' },
    'noun.approval.canceled': { en: 'Withdrawn', cn: '已取消', tw: '已取消', ru: 'Отозвано' },
    'noun.approval.todo': { en: 'Waiting', cn: '待审批', tw: '待審批', ru: 'Ожидает' },
    'noun.approval.none': { en: 'No approvals', cn: '暂无审批', tw: '暫無審批', ru: 'Согласований нет' },
    'noun.approval.filter': { en: 'Show', cn: '筛选', tw: '篩選', ru: 'Показать' },
    'noun.approval.filter.all': { en: 'All', cn: '全部', tw: '全部', ru: 'Все' },
    'noun.approval.filter.current': { en: 'Of this drawing', cn: '当前图纸', tw: '目前圖紙', ru: 'Этого чертежа' },
    'noun.approval.filter.approved': { en: 'Approved', cn: '已同意', tw: '已同意', ru: 'Согласованные' },
    'noun.approval.filter.pending': { en: 'Waiting', cn: '待审批', tw: '待審批', ru: 'Ожидающие' },
    'noun.approval.sort': { en: 'Order', cn: '排序', tw: '排序', ru: 'Порядок' },
    'noun.approval.sort.time': { en: 'By day', cn: '按时间', tw: '按時間', ru: 'По дням' },
    'noun.approval.sort.user': { en: 'By person', cn: '按用户', tw: '按使用者', ru: 'По людям' },
    'noun.approval.start': {
      en: 'Hand in for approval',
      cn: '发起审批',
      tw: '發起審批',
      ru: 'Отправить на согласование',
    },
    'noun.approval.form': { en: 'Form', cn: '审批表单', tw: '審批表單', ru: 'Форма' },
    'noun.approval.issues': { en: 'Tasks', cn: '关联任务', tw: '關聯任務', ru: 'Задачи' },
    'noun.approval.chooseForm': {
      en: 'Choose a form.',
      cn: '请选择审批表单。',
      tw: '請選擇審批表單。',
      ru: 'Выберите форму.',
    },
    'noun.version.cancleApproveAndBack': {
      en: 'Go back without handing in?',
      cn: '取消审批并返回保存版本？',
      tw: '取消審批並返回儲存版本？',
      ru: 'Вернуться без отправки?',
    },
    'noun.version.saveAndCheck': {
      en: 'Hand in for approval as well',
      cn: '保存并提交审批',
      tw: '儲存並提交審批',
      ru: 'Также отправить на согласование',
    },
  },
})
