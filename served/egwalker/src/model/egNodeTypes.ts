type NodeClass = (abstract new (...args: any[]) => object) & { _typeName: string | undefined };

const classes = new Map<string, NodeClass>();
const names = new WeakMap<NodeClass, string>();

/** Class decorator that registers the class for snapshots of this type. */
export function egNodeType(typeName: string) {
  return (Class: NodeClass, context: ClassDecoratorContext): void => {
    classes.set(typeName, Class);
    names.set(Class, typeName);
    // Static fields are initialised after the decorators have run.
    context.addInitializer(() => {
      Class._typeName = typeName;
    });
  };
}

export function egFindNodeType(typeName: string): any {
  return classes.get(typeName);
}
