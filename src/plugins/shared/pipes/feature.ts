/*
 * Gives the user-facing messages of the pipe and valve commands to the feature registry, each
 * under a dotted key and in four languages. One group prompts for the two pipes to be joined, or
 * says why nothing was joined: parallel runs, different systems, different heights, a pipe already
 * in place, or the same pipe clicked twice. The other group serves placing and replacing valves.
 * No classes or behaviour are registered here, only text.
 */
import { feature } from '#common/feature.ts'

/**
 * Code finds a text by its key alone, so a key that is renamed here has to be renamed wherever it
 * is asked for. Every entry carries en, cn, tw and ru; a new one should too, or one language is
 * left without its text.
 */
export default feature({
  messages: {
    'wsd.pipe.selectFirstPipeNeedConnected': {
      en: 'Click the first pipe to be connected',
      cn: '选择需要连接的第一根管线',
      tw: '選擇需要連接的第一根管線',
      ru: 'Укажите первую соединяемую трубу',
    },
    'wsd.pipe.selectSecondPipeNeedConnected': {
      en: 'Click the pipe to which it belongs',
      cn: '选择需要连接的第二根管线',
      tw: '選擇需要連接的第二根管線',
      ru: 'Укажите вторую соединяемую трубу',
    },
    'wsd.pipe.unableConnectParallelPipelines': {
      en: 'These pipes run side by side and never meet',
      cn: '平行管线无法连接',
      tw: '平行管線無法連接',
      ru: 'Эти трубы параллельны и не встретятся',
    },
    'wsd.pipe.cannotConnectPipesFromDifferentPipelineSystems': {
      en: 'These pipes belong to different systems',
      cn: '不同系统的管线无法连接',
      tw: '不同系統的管線無法連接',
      ru: 'Эти трубы относятся к разным системам',
    },
    'wsd.pipe.passAtOtherHeight': {
      en: 'These pipes pass each other at different heights',
      cn: '管线在不同标高交叉，无法连接',
      tw: '管線在不同標高交叉，無法連接',
      ru: 'Эти трубы пересекаются на разных отметках',
    },
    'wsd.pipe.isThere': {
      en: 'A pipe of this system lies there already',
      cn: '此处已有该系统的管线',
      tw: '此處已有該系統的管線',
      ru: 'Здесь уже есть труба этой системы',
    },
    'wsd.pipe.samePipe': {
      en: 'Both clicks were on the same pipe, so nothing was connected',
      cn: '两次点选了同一根管线，未进行连接',
      tw: '兩次點選了同一根管線，未進行連接',
      ru: 'Оба раза указана одна и та же труба: соединять нечего',
    },
    'wsd.pipe.noPipe': { en: 'There is no pipe', cn: '此处没有管线', tw: '此處沒有管線', ru: 'Здесь нет трубы' },
    'wsd.valve.place': {
      en: 'Click the pipe where the valve belongs',
      cn: '在管线上指定阀门位置',
      tw: '在管線上指定閥門位置',
      ru: 'Укажите на трубе место арматуры',
    },
    'wsd.valve.insert': { en: 'Insert', cn: '插入', tw: '插入', ru: 'Вставить' },
    'wsd.valve.selectValves': {
      en: 'Select the valves to be replaced',
      cn: '选择需要替换的阀门',
      tw: '選擇需要替換的閥門',
      ru: 'Выберите заменяемую арматуру',
    },
    'wsd.valve.reference': { en: 'By example', cn: '参照阀门', tw: '參照閥門', ru: 'По образцу' },
    'wsd.valve.selectReferentialValve': {
      en: 'Select a valve like those to be replaced',
      cn: '选择参照阀门',
      tw: '選擇參照閥門',
      ru: 'Выберите образец заменяемой арматуры',
    },
    'wsd.valve.allAlike': { en: 'All like it', cn: '全部相同阀门', tw: '全部相同閥門', ru: 'Вся такая же' },
  },
})
