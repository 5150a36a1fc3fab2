import pinyin from 'pinyin-match/lib/traditional.js'

/** By a part of the name, or by how Chinese names sound: "zs" and "zhang" find 张三. */
export const isNamed = (name: string, search: string): boolean =>
  name.toLowerCase().includes(search.toLowerCase()) || pinyin.match(name, search) !== false
