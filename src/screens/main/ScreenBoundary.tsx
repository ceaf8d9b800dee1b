import { Component, type ReactNode } from 'react';
import { Logger } from '../../core/Logger';
import { Effect } from '../../effect';
import { Labels } from '../../ui/labels/Labels';
import { ListPlaceholder } from '../../ui/native/list/ListPlaceholder';

interface Props {
  readonly name: string;
  readonly children: ReactNode;
}

/** If a screen fails to render, shows an error and a retry button instead. The rest of the app keeps working. */
export class ScreenBoundary extends Component<Props, { readonly failed: boolean }> {
  override state = { failed: false };
  static getDerivedStateFromError = () => ({ failed: true });
  override componentDidCatch(error: unknown) {
    Logger.error('Failed to render a screen', this.props.name, error);
  }
  override render() {
    if (!this.state.failed) return this.props.children;
    const again = Effect.sync(() => this.setState({ failed: false }));
    return (
      <ListPlaceholder text={Labels.list.cannotShow} action={{ title: Labels.list.tryAgain, onPress: () => again }} />
    );
  }
}
