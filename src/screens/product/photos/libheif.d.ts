declare module 'libheif-js/libheif-wasm/libheif-bundle.mjs' {
  type DecodedImage = {
    readonly get_width: () => number;
    readonly get_height: () => number;
    /** Fills the picture in, and hands over null when it can't. */
    readonly display: (picture: ImageData, whenDrawn: (drawn: ImageData | null) => void) => void;
  };
  // biome-ignore lint/style/noDefaultExport: the library has no other
  export default function createDecoderLibrary(): {
    readonly HeifDecoder: new () => {
      readonly decode: (file: ArrayBuffer) => readonly DecodedImage[];
    };
  };
}
