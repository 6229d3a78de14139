/** The value of a field in a view that is drawn anew at any time. */
import { noChange } from 'lit-html';
import { Directive, directive, type PartInfo, type PropertyPart } from 'lit-html/directive.js';
import { setCommittedValue } from 'lit-html/directive-helpers.js';
import { listen } from '../base';

class TypedValue extends Directive {
  /** Somebody has typed, and neither pressed Enter nor left the field. */
  private isTyping = false;

  constructor(part: PartInfo) {
    super(part);
    const { element } = part as PropertyPart;
    listen(element, 'input', () => {
      this.isTyping = true;
    });
    // Before the view's own listener, which may correct what was typed.
    for (const type of ['change', 'blur']) {
      listen(element, type, () => (this.isTyping = false), { capture: true });
    }
  }

  render(value: string): unknown {
    return value;
  }

  override update(part: PropertyPart, [value]: [string]): unknown {
    if (this.isTyping || (part.element as HTMLInputElement).value === value) return noChange;
    setCommittedValue(part);
    return value;
  }
}

/** `.value=${typedValue(text)}` shows what is so, but leaves alone what is just being typed. */
export const typedValue = directive(TypedValue);
