import type { PlainRecord } from 'zqs/zqcore-base';
import type { TemplateEngine } from 'zqs/zqtemplateengine-utils';

/** Lets the content that a template is going to make of the context follow it. */
export function trackContext(context: PlainRecord, engine: TemplateEngine): void {
  for (const [name, value] of Object.entries(context)) engine.defineTrackableProperty(context, name, value);
}

/** @param next tells of the same item, in another state or with new data */
export function updateContext(context: PlainRecord, { state, ...others }: PlainRecord): void {
  // The state comes last, so that nobody sees a change that hasn't happened.
  for (const [name, value] of Object.entries({ ...others, state })) {
    if (context[name] !== value) context[name] = value;
  }
}
