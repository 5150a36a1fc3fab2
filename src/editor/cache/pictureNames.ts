/** Where the picture of a drawing lies. The page looks there before its program is loaded. */
export const pictureNames = {
  /** In front of the drawing's identifier. */
  stamp: 'cache-drawing-',
  /** Behind it, with "_" for ":". */
  file: '.picture',
}

declare global {
  interface Window {
    /** The file of a picture that the page has opened already. */
    earlyPicture?: { stamp: string; content: Promise<ArrayBuffer> }
  }
}
