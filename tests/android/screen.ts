type Props = Record<string, unknown>;

/** `target`: with this, React finds the component that gets the view's events. */
type View = { type: string; props: Props; target: unknown; children: View[] };

type SendEvent = (target: unknown, name: string, details: object) => void;

const SAFE_AREA = {
  insets: { top: 24, right: 0, bottom: 48, left: 0 },
  frame: { x: 0, y: 0, width: 1280, height: 800 },
};

const withChildren = (views: View[]): View[] =>
  views.flatMap((view) => [view, ...withChildren(view.children)]);

const textOf = ({ props, children }: View): string =>
  String(props.accessibilityLabel ?? props.text ?? children.map(textOf).join(""));

function isUsable({ props: { accessible, accessibilityState } }: View): boolean {
  const { disabled = false } = (accessibilityState ?? {}) as { disabled?: boolean };
  return accessible === true && !disabled;
}

/** Replaces Android's half of React Native's renderer, and the user's fingers. */
export function createScreen() {
  let shown: View[] = [];
  let sendEvent: SendEvent = () => {};

  /** Returns the views of the top dialog or screen; none while the app shows that it is busy. */
  function listTopViews(): View[] {
    const views = withChildren(shown);
    if (views.some(({ type }) => type === "AndroidProgressBar")) return [];
    const top = views.findLast(({ type }) => /^(RNSScreen|RCTModalHostView)$/.test(type));
    return top ? withChildren([top]) : [];
  }

  const renderer = {
    createNode(_tag: number, type: string, _root: number, props: Props, target: unknown): View {
      if (type === "RNCSafeAreaProvider") {
        setImmediate(() => sendEvent(target, "topInsetsChange", SAFE_AREA));
      }
      return { type, props: props ?? {}, target, children: [] };
    },
    cloneNodeWithNewProps: (view: View, props: Props) =>
      renderer.cloneNodeWithNewChildrenAndProps(view, view.children, props),
    cloneNodeWithNewChildren: (view: View, children: View[] = []) => ({ ...view, children }),
    cloneNodeWithNewChildrenAndProps(view: View, ...changes: [Props] | [View[], Props]): View {
      const [children, props] = changes.length === 1 ? [[], ...changes] : changes;
      return { ...view, children: [...children], props: { ...view.props, ...props } };
    },
    appendChild: (parent: View, child: View) => parent.children.push(child),
    createChildSet: () => [],
    appendChildToSet: (views: View[], view: View) => views.push(view),
    completeRoot(_root: number, views: View[]) {
      shown = views;
    },
    registerEventHandler(handler: SendEvent) {
      sendEvent = handler;
    },
    dispatchCommand() {},
  };

  return {
    renderer,
    readTexts: () =>
      listTopViews().flatMap((view) => (view.type === "RCTText" ? textOf(view) : [])),
    /**
     * Sends an event such as "topClick" to the last button or field with this text or label.
     * Returns "done", or the texts of all if there is none.
     */
    use(name: string | RegExp, event: string, details: object): string {
      const views = listTopViews().filter(isUsable);
      const view = views.findLast((each) =>
        name instanceof RegExp ? name.test(textOf(each)) : textOf(each) === name,
      );
      if (view) sendEvent(view.target, event, details);
      return view ? "done" : views.map(textOf).join(", ");
    },
  };
}
