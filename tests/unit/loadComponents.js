const { createElement } = require("react");

// The first component that is drawn loads hundreds of React Native's modules. On a new machine, where
// none of them has been compiled yet, that takes longer than a test may.
if (expect.getState().testPath.endsWith(".tsx")) {
  beforeAll(() => {
    const { render } = require("@testing-library/react-native");
    const { KeyboardAvoidingView, Modal, ScrollView, Text, TextInput, TouchableOpacity } =
      require("react-native");
    const parts = [ScrollView, Text, TextInput, TouchableOpacity].map((Part) =>
      createElement(Part, { key: Part.displayName }),
    );
    render(createElement(Modal, {}, createElement(KeyboardAvoidingView, {}, parts))).unmount();
  }, 60_000);
}
