import { Component, createRef } from 'preact';
import { makeFailureNotice } from 'zqs/zqfailurenotice';

/** Says that rows are missing, on a button that tries again. */
export class FailureNotice extends Component<{ tryAgain(): void }> {
  readonly #place = createRef<HTMLDivElement>();

  override componentDidMount(): void {
    this.#place.current?.append(makeFailureNotice(() => this.props.tryAgain()));
  }

  override shouldComponentUpdate(): boolean {
    return false;
  }

  override render() {
    return <div ref={this.#place} />;
  }
}
