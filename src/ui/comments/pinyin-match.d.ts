/** The package describes its other form alone, which knows no traditional characters. */
declare module 'pinyin-match/lib/traditional.js' {
  export { default } from 'pinyin-match'
}
