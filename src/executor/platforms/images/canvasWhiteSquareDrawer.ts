import { ImageToSendErrorNumber } from '#executor/platformSessions/errors/platformErrorNumber.ts';
import { SelvioError } from '#shared/errors/numberedError.ts';
import type {
  DrawingArea,
  ImageFile,
  ImageSize,
  WhiteSquareDrawer,
  WhiteSquareDrawing,
} from './imageToSend.ts';

export type WhiteSquareCanvas<DecodedImage> = {
  readonly fillWhite: (area: DrawingArea) => void;
  readonly drawImage: (image: DecodedImage, area: DrawingArea) => void;
  readonly encodeJpeg: (quality: number) => Promise<Uint8Array>;
};

type CanvasTools<DecodedImage extends ImageSize> = {
  readonly decodeImage: (image: ImageFile) => Promise<DecodedImage>;
  /** Null when there is no place to draw on. */
  readonly createWhiteSquareCanvas: (sideLength: number) => WhiteSquareCanvas<DecodedImage> | null;
};

const JPEG_QUALITY = 0.92;

export class CanvasWhiteSquareDrawer<DecodedImage extends ImageSize> implements WhiteSquareDrawer {
  readonly #tools: CanvasTools<DecodedImage>;

  constructor(tools: CanvasTools<DecodedImage>) {
    this.#tools = tools;
  }

  async readImageSize(image: ImageFile): Promise<ImageSize> {
    const { width, height } = await this.#tools.decodeImage(image);
    return { width, height };
  }

  async drawWhiteSquare(
    image: ImageFile,
    { whiteSquareSideLength, drawingSteps }: WhiteSquareDrawing,
  ): Promise<ImageFile> {
    const decoded = await this.#tools.decodeImage(image);
    const canvas = this.#tools.createWhiteSquareCanvas(whiteSquareSideLength);
    if (!canvas) {
      throw new SelvioError(ImageToSendErrorNumber.CANVAS_NOT_CREATED, { whiteSquareSideLength });
    }
    for (const { kind, area } of drawingSteps) {
      if (kind === 'FILL_WHITE') canvas.fillWhite(area);
      else canvas.drawImage(decoded, area);
    }
    return { fileBytes: await canvas.encodeJpeg(JPEG_QUALITY), contentType: 'image/jpeg' };
  }
}
