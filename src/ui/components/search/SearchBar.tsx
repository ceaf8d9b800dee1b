import { useContext } from 'react';
import { StyleSheet, Text, View } from 'react-native';
import { runInBackground } from '../../../core/work';
import { Effect } from '../../../effect';
import { isBrowser } from '../../../platform/Platform';
import type { Action } from '../../framework/component';
import { useScreenTitle } from '../../framework/useScreenTitle';
import { VisibleContext } from '../../framework/useSessionState';
import { Labels } from '../../labels/Labels';
import { useReturnFocus } from '../../native/accessibility/useReturnFocus';
import { useBackButton } from '../../native/overlay/useBackButton';
import { TouchableOpacity } from '../../native/TouchableOpacity';
import { TextInput } from '../../native/typing/TextInput';
import { Container } from '../../style/Container';
import { Dimensions } from '../../style/Dimensions';
import { FontSize } from '../../style/FontSize';
import { Icons } from '../../style/Icons';
import { NavBarIcon, NavBarStyle, useBarTextStyle } from '../navBar/MainScreenNavBar';
import { TouchableIcon } from '../TouchableIcon';

/** Handles typed text. `text` is left out if the field is empty. */
type SearchTextHandler = (typed: { readonly text?: string }) => Action;

interface Props {
  readonly title: string;
  readonly shown: boolean;
  readonly text: string | undefined;
  readonly onShow: () => Action;
  readonly onHide: () => Action;
  readonly onChange?: SearchTextHandler | undefined;
  readonly onSubmit?: SearchTextHandler | undefined;
}

const toOptionalText = (text: string) => (text === '' ? {} : { text });

/** The title of a screen, or a search field instead of the title. */
export const SearchBar = ({ title, shown, text = '', onShow, onHide, onChange, onSubmit }: Props) => {
  const titleButton = useReturnFocus(shown);
  const color = useBarTextStyle();
  const titleId = useScreenTitle(title);
  // In browsers, an open search is not a step in the history.
  const closesOnBack = useContext(VisibleContext) && shown && !isBrowser;
  useBackButton(closesOnBack, () => void runInBackground(onHide(), 'Failed to close the search'));
  return shown ? (
    <View role="group" id={titleId} aria-label={title} style={NavBarStyle.titleBox}>
      <TextInput
        aria-label={Labels.navigation.search}
        autoCapitalize="none"
        autoFocus
        placeholder={Labels.navigation.search}
        placeholderTextColor={color.color}
        returnKeyType="search"
        value={text}
        onChangeText={(typed) => onChange?.(toOptionalText(typed)) ?? Effect.void}
        onSubmitEditing={({ nativeEvent }) => onSubmit?.(toOptionalText(nativeEvent.text.trim())) ?? Effect.void}
        style={[styles.input, color, { borderBottomColor: color.color }]}
      />
      <TouchableIcon
        aria-label={Labels.iconButtons.closeSearch}
        glyph={Icons.close}
        iconStyle={color}
        boxStyle={styles.icon}
        signal={onHide}
      />
    </View>
  ) : (
    <TouchableOpacity
      ref={titleButton}
      aria-label={`${title}: ${Labels.navigation.search}`}
      onPress={onShow}
      style={NavBarStyle.titleBox}
    >
      <Text id={titleId} numberOfLines={1} ellipsizeMode="head" style={[NavBarStyle.titleText, color]}>
        {title}
      </Text>
      <View style={[Container.centered, styles.icon]}>
        <NavBarIcon glyph={Icons.search} />
      </View>
    </TouchableOpacity>
  );
};

const styles = StyleSheet.create({
  input: {
    flex: 1,
    minHeight: Dimensions.minTouchSize,
    paddingRight: Dimensions.space8,
    fontSize: FontSize.size16,
    borderBottomWidth: Dimensions.space1,
  },
  icon: { width: Dimensions.minTouchSize, height: Dimensions.minTouchSize },
});
