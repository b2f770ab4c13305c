import { Refusal } from './refusal';

// biome-ignore lint/suspicious/noExplicitAny: what a person or a test sends to their own tool is not checked further.
export type OperationInput = any;

export type Operation = {
  about: string;
  /** A body that works, for the list of operations. */
  example: object;
  run: (input: OperationInput) => unknown;
};

/** What a person at the console can make the world do, each under `POST /control/<name>`. */
export class Operations {
  private held = new Map<string, Operation>();

  add(name: string, about: string, example: object, run: Operation['run']): void {
    this.held.set(name, { about, example, run });
  }

  run(name: string, input: OperationInput = {}): unknown {
    const operation = this.held.get(name);
    if (!operation) throw new Refusal(404, `There is no operation "${name}"; GET /control lists them.`);
    return operation.run(input);
  }

  list(): Array<{ call: string; about: string; example: object }> {
    return [...this.held].map(([name, { about, example }]) => ({ call: `POST /control/${name}`, about, example }));
  }
}
