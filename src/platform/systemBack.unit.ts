export {
  addBackListener as onSystemBack,
  callBackListeners as pressSystemBack,
} from "./backListeners";
