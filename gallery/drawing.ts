import ko from 'knockout';
import { Context } from 'zqs/zqlumo-toolkit';
import './drawing.css';

/** Draws into the stage of a context that has just got a size in pixels, or another one. */
export type Draw = (context: Context, width: number, height: number) => void;

declare module 'knockout' {
  interface BindingHandlers {
    drawing: ko.BindingHandler<Draw>;
  }
}

function clear(context: Context): void {
  const stage = context.getStage();
  while (stage.getNumChildren() > 0) {
    const child = stage.getChildAt(0);
    child?.removeFromParent();
    child?.destroy();
  }
}

/** `data-bind="drawing: draw"` makes an element show what a function draws, anew for each size. */
ko.bindingHandlers.drawing = {
  init(element: HTMLElement, valueAccessor) {
    const context = new Context(element);
    context.setReadingDirection(document.dir === 'rtl' ? 'rtl' : 'ltr');
    const observer = new ResizeObserver(() => {
      clear(context);
      if (context.isReadyToRender()) valueAccessor()(context, element.clientWidth, element.clientHeight);
    });
    observer.observe(element);
    ko.utils.domNodeDisposal.addDisposeCallback(element, () => {
      observer.disconnect();
      clear(context);
      context.destroy();
    });
  },
};

/** Shows the `drawings` of a section, each under its title. */
export const drawingsView = `
<div class="gallery-drawings">
  <zq-bind-for-each data="[[drawings]]">
    <template data-zq-as="row">
      <figure>
        <figcaption><zq-bind-text value="[[row.data.title]]"></zq-bind-text></figcaption>
        <div class="gallery-drawing" data-bind="drawing: row.data.draw"></div>
      </figure>
    </template>
  </zq-bind-for-each>
</div>`;
