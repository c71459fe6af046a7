import { ImageToSendErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';

export type ImageFile = { readonly fileBytes: Uint8Array; readonly contentType: string };

export type ImageSize = { readonly width: number; readonly height: number };

/** In pixels of the square. */
export type DrawingArea = ImageSize & { readonly left: number; readonly top: number };

export type WhiteSquareDrawing = {
  readonly whiteSquareSideLength: number;
  readonly drawingSteps: readonly {
    readonly kind: 'FILL_WHITE' | 'DRAW_IMAGE';
    readonly area: DrawingArea;
  }[];
};

export type WhiteSquareDrawer = {
  readonly readImageSize: (image: ImageFile) => Promise<ImageSize>;
  readonly drawWhiteSquare: (image: ImageFile, drawing: WhiteSquareDrawing) => Promise<ImageFile>;
};

/** The photo in the middle of a white square, or unchanged for marketplaces that take any shape. */
export async function makeImageToSend(
  image: ImageFile,
  whiteSquareSideLength: number | null,
  drawer: WhiteSquareDrawer,
): Promise<ImageFile> {
  if (whiteSquareSideLength === null) return image;
  if (!isPositiveInteger(whiteSquareSideLength)) {
    throw new CallerMistakeError(ImageToSendErrorNumber.WHITE_SQUARE_SIDE_NOT_POSITIVE_INTEGER, {
      whiteSquareSideLength,
    });
  }
  const { width, height } = await drawer.readImageSize(image);
  if (!isPositiveInteger(width) || !isPositiveInteger(height)) {
    throw new CallerMistakeError(ImageToSendErrorNumber.IMAGE_SIZE_NOT_POSITIVE_INTEGER, {
      width,
      height,
    });
  }
  return drawer.drawWhiteSquare(
    image,
    whiteSquareDrawingOf({ width, height }, whiteSquareSideLength),
  );
}

function whiteSquareDrawingOf({ width, height }: ImageSize, side: number): WhiteSquareDrawing {
  const scale = side / Math.max(width, height);
  const drawnWidth = Math.max(1, Math.round(width * scale));
  const drawnHeight = Math.max(1, Math.round(height * scale));
  return {
    whiteSquareSideLength: side,
    drawingSteps: [
      { kind: 'FILL_WHITE', area: { left: 0, top: 0, width: side, height: side } },
      {
        kind: 'DRAW_IMAGE',
        area: {
          left: Math.floor((side - drawnWidth) / 2),
          top: Math.floor((side - drawnHeight) / 2),
          width: drawnWidth,
          height: drawnHeight,
        },
      },
    ],
  };
}

function isPositiveInteger(value: number): boolean {
  return Number.isSafeInteger(value) && value > 0;
}
