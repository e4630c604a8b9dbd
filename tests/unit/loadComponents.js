const { createElement } = require("react");

// Loads React Native's components before the first test of a .tsx file. These are hundreds of
// modules. On a new machine, where none of them is compiled yet, that takes longer than a test may.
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
