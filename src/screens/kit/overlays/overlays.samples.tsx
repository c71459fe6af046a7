import {
  buttonQuietClass,
  buttonSecondaryClass,
  buttonSizeClass,
} from '#screens/kit/basics/buttonClasses.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  declareScreenSamples,
  StandardSampleScene,
  sampleScene,
} from '#screens/kit/samples/screenSamples.ts';
import {
  Drawer,
  DrawerClose,
  DrawerContent,
  DrawerDescription,
  DrawerFooter,
  DrawerHeader,
  DrawerTitle,
  DrawerTrigger,
} from './Drawer.tsx';
import { InfoHint } from './InfoHint.tsx';
import { Popover, PopoverContent, PopoverTrigger } from './Popover.tsx';
import { Tooltip, TooltipContent, TooltipTrigger } from './Tooltip.tsx';

const triggerClass = cn(buttonSecondaryClass, buttonSizeClass.medium);

export const samples = declareScreenSamples('overlays', '浮かぶ面', [
  sampleScene(StandardSampleScene.EMPTY, '閉じている', () => (
    <p className="flex items-center gap-1">
      手数料
      <InfoHint label="手数料">フリマが売上から差し引く額です。</InfoHint>
    </p>
  )),
  sampleScene(StandardSampleScene.TYPICAL, '開いた小窓と一言', () => (
    <div className="flex min-h-96 flex-col items-start gap-16">
      <Tooltip open>
        <TooltipTrigger className={triggerClass}>再読み込み</TooltipTrigger>
        <TooltipContent side="bottom">
          フリマの今の様子を読み直します。終わるまで、そのまま作業を続けられます。
        </TooltipContent>
      </Tooltip>
      <Popover defaultOpen>
        <PopoverTrigger className={triggerClass}>並べ替え</PopoverTrigger>
        <PopoverContent aria-label="並べ替え" align="start" className="w-56 p-1">
          {['新しい順', '古い順', '価格の高い順', '価格の安い順'].map((name) => (
            <button
              key={name}
              type="button"
              className={cn(buttonQuietClass, 'w-full justify-start px-3 py-1.5')}
            >
              {name}
            </button>
          ))}
        </PopoverContent>
      </Popover>
    </div>
  )),
  sampleScene(StandardSampleScene.EDGE, '下から出る面', () => (
    <Drawer defaultOpen>
      <DrawerTrigger className={triggerClass}>その他</DrawerTrigger>
      <DrawerContent>
        <DrawerHeader>
          <DrawerTitle>その他</DrawerTitle>
          <DrawerDescription>ときどき使う画面です。</DrawerDescription>
        </DrawerHeader>
        <DrawerFooter>
          <DrawerClose className={triggerClass}>閉じる</DrawerClose>
        </DrawerFooter>
      </DrawerContent>
    </Drawer>
  )),
]);
