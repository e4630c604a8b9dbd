package com.tamboru.pins

import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

class PinsModule : Module() {
  override fun definition() = ModuleDefinition {
    Name("TamboruPins")

    Function("hash", ::hashPin)
  }
}
